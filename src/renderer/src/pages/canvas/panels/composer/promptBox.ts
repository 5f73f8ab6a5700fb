/** The composer's text, and what it would cost to lose it. */
export interface PromptBox {
  text: string;
  /** The text when it last agreed with a node: what differs from it stands nowhere else. */
  kept: string;
  /** The last text that another one took the place of, until the creator has it back or lets it go. */
  replaced: string;
}

export const EMPTY_BOX: PromptBox = { text: "", kept: "", replaced: "" };

/** Another node was selected. One without a prompt leaves the box as it is. */
export function followNode(box: PromptBox, content: string): PromptBox {
  if (!content.trim()) return box;
  const replaced = unkept(box) || box.replaced;
  return { text: content, kept: content, replaced };
}

/** The text stands in a node now. */
export function afterWriting(box: PromptBox): PromptBox {
  return { ...box, kept: box.text };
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
