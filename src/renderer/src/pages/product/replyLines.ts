/** How the model's loosely laid out replies are read, line by line. */

/** A list number: "2.", "2、" or "2)", but not the beginning of "2.5". */
export const LIST_NUMBER = String.raw`\d+(?:\.(?!\d)|[、)])`;

export const CHINESE_OR_DIGITS = "[\\d一二三四五六七八九十]";

const LEADING_LIST_NUMBER = new RegExp(`^${LIST_NUMBER}\\s*`);

export function plainLineBreaks(text: string): string {
  return text.replace(/\r\n?/g, "\n");
}

export function withoutListNumber(line: string): string {
  return line.replace(LEADING_LIST_NUMBER, "");
}

/** The marks that set text in bold or as code. */
export function withoutInlineMarks(text: string): string {
  return text.replace(/\*\*|__|`/g, "");
}

/** The line without the Markdown around it. */
export function stripLinePrefix(line: string): string {
  const text = line
    .trim()
    .replace(/^#{1,6}\s*/, "")
    .replace(/^[-*•>+\s]+/, "");
  return withoutListNumber(withoutInlineMarks(text));
}

/** A heading's line without the bold marks around its words. */
export function withoutOuterBold(line: string): string {
  return line
    .trim()
    .replace(/^(#{1,6}\s*)?\*\*/, "$1")
    .replace(/\*\*$/, "");
}

export type LabelTable<Field extends string> = Record<Field, readonly string[]>;

/** Reads "label: value" and what follows it up to the next label, into the field of that label. */
export function fieldReader<Field extends string>(
  table: LabelTable<Field>,
  { anyCase = false, endsAt }: { anyCase?: boolean; endsAt?: RegExp } = {},
): (lines: readonly string[]) => Record<Field, string> {
  const fields = Object.keys(table) as Field[];
  const patterns = fields.map((field) => ({
    field,
    pattern: new RegExp(`^(?:${table[field].join("|")})\\s*[:：](?<value>.*)$`, anyCase ? "i" : ""),
  }));

  function labelled(line: string): { field: Field; value: string } | undefined {
    for (const { field, pattern } of patterns) {
      const value = pattern.exec(line)?.groups?.value;
      if (value !== undefined) return { field, value: value.trim() };
    }
  }

  return (lines) => {
    const values = Object.fromEntries(fields.map((field) => [field, ""])) as Record<Field, string>;
    let current: Field | undefined;
    for (const line of lines) {
      const text = stripLinePrefix(line);
      const label = labelled(text);
      if (label) {
        current = label.field;
        values[current] = label.value;
      } else if (current) {
        if (endsAt?.test(line.trim())) break;
        values[current] = `${values[current]}\n${text}`.trim();
      }
    }
    return values;
  };
}

export interface ReplyBlock {
  title: string;
  lines: string[];
}

const SHOT_HEADING = new RegExp(
  `^(?:#{1,6}\\s*)?(?:镜头|分镜|shot|scene)\\s*${CHINESE_OR_DIGITS}*\\s*(?:[｜|:：.\\-—](?<title>.*))?$`,
  "i",
);

/** The shots of a storyboard that isn't a table; what stands before the first belongs to none. */
export function splitByShotHeadings(lines: readonly string[]): ReplyBlock[] {
  const blocks: ReplyBlock[] = [];
  for (const line of lines) {
    const heading = SHOT_HEADING.exec(withoutOuterBold(line).replace(/^[-*•>+\s]+/, ""));
    if (heading) blocks.push({ title: stripLinePrefix(heading.groups?.title ?? ""), lines: [] });
    else blocks.at(-1)?.lines.push(line);
  }
  return blocks;
}

/** The time that a shot's heading tells, if it is one. */
export function headingTime({ title }: ReplyBlock): string {
  return /\d/.test(title) && title.length <= 24 ? title : "";
}

export function rawBlock({ title, lines }: ReplyBlock): string {
  return [title, ...lines].join("\n").trim();
}
