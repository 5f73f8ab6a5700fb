/** What a storyboard node keeps in its content, as lines that anyone can read. */
export interface Storyboard {
  shotSize: string;
  cameraMovement: string;
  description: string;
}

const DEFAULT_SIZE = "MS";
const DEFAULT_MOVEMENT = "static";

/** A tag counts only as the first thing on its line. */
const TAG = String.raw`\[(?:景别|运镜|画面)\]`;
const SIZE = tagWithValue("景别", ".+");
const MOVEMENT = tagWithValue("运镜", ".+");
const PICTURE = tagWithValue("画面", String.raw`[\s\S]+`);

/** The value may stand on a later line, but never is another tag. */
function tagWithValue(name: string, value: string): RegExp {
  return new RegExp(String.raw`^[^\S\r\n]*\[${name}\](?:\s*(?!\s|${TAG})(?<value>${value}))?`, "m");
}

/** Any text can be read: what has no tag is the description. */
export function parseStoryboardContent(content = ""): Storyboard {
  const read = (tag: RegExp) => tag.exec(content)?.groups?.value?.trim();
  return {
    shotSize: read(SIZE) || DEFAULT_SIZE,
    cameraMovement: read(MOVEMENT) || DEFAULT_MOVEMENT,
    description: read(PICTURE) || untagged(content),
  };
}

function untagged(content: string): string {
  let text = "";
  let end = 0;
  const tags = [SIZE, MOVEMENT, PICTURE]
    .map((tag) => tag.exec(content))
    .filter((tag) => tag !== null);
  for (const { index, 0: piece } of tags.toSorted((a, b) => a.index - b.index)) {
    text += content.slice(end, index).trimEnd();
    end = index + piece.length;
  }
  return (text + content.slice(end)).trim();
}

export function composeStoryboardContent({
  shotSize = "",
  cameraMovement = "",
  description = "",
}: Partial<Storyboard>): string {
  const lines = [
    `[景别]${shotSize.trim() || DEFAULT_SIZE}`,
    `[运镜]${cameraMovement.trim() || DEFAULT_MOVEMENT}`,
  ];
  if (description.trim()) lines.push(`[画面]${description.trim()}`);
  return lines.join("\n");
}
