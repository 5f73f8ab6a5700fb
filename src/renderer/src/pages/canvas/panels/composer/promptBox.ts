/** The composer's text, and what it would cost to lose it. */
export interface PromptBox {
  text: string;
  /** The text when it last agreed with a node: what differs from it stands nowhere else. */
  kept: string;
  /** What the selected node held when the box last read or wrote it. */
  known: string;
  /** The last text that another one took the place of, until the creator has it back or lets it go. */
  replaced: string;
}

export const EMPTY_BOX: PromptBox = { text: "", kept: "", known: "", replaced: "" };

/** Another node was selected. One without a prompt leaves the box as it is. */
export function followNode(box: PromptBox, content: string): PromptBox {
  if (!content.trim()) return { ...box, known: content };
  const replaced = unkept(box) || box.replaced;
  return { text: content, kept: content, known: content, replaced };
}

/** The node's content `before` gave way to the one `written`. */
export function afterWriting(box: PromptBox, before: string, written: string): PromptBox {
  const isUnseen = before.trim() && before !== box.known;
  return { ...box, kept: box.text, known: written, replaced: isUnseen ? before : box.replaced };
}

export function takeBack(box: PromptBox): PromptBox {
  return { ...box, text: box.replaced, replaced: unkept(box) };
}

/** What stands in the box alone. */
export function unkept({ text, kept }: PromptBox): string {
  return text.trim() && text !== kept ? text : "";
}

/** What a generation is told: the typed text, then what the chosen presets add. */
export function joinPrompt(text: string, ...presets: ({ prompt: string } | null)[]): string {
  return [text.trim(), ...presets.map((preset) => preset?.prompt)].filter(Boolean).join(", ");
}
