import { drop, type KeptRule, leave, offer, takeBack } from "../../../../../../shared/keptRule.ts";

/** The composer's text, and what it would cost to lose it. */
export interface PromptBox {
  text: string;
  /** The text when it last agreed with a node: what differs from it stands nowhere else. */
  kept: string;
  /** The first of the texts that others took the place of; empty for none. */
  replaced: string;
  /** Those that are offered after it. */
  earlier: readonly string[];
}

export const EMPTY_BOX: PromptBox = { text: "", kept: "", replaced: "", earlier: [] };

const TYPED: KeptRule<string> = { isOwn: () => true, isSame: (a, b) => a === b };

const replacedIn = ({ replaced, earlier }: PromptBox) => (replaced ? [replaced, ...earlier] : []);

function withReplaced(box: PromptBox, [replaced = "", ...earlier]: readonly string[]): PromptBox {
  return { ...box, replaced, earlier };
}

/** What stands in the box alone. */
const leaving = (box: PromptBox) => [ownText(box)].filter(Boolean);

/** Another node was selected. One without a prompt leaves the box as it is. */
export function followNode(box: PromptBox, content: string): PromptBox {
  if (!content.trim()) return box;
  const replaced = leave(TYPED, replacedIn(box), leaving(box));
  return withReplaced({ ...box, text: content, kept: content }, replaced);
}

export function offeredText(box: PromptBox): string {
  return offer(TYPED, replacedIn(box), (text) => text === box.text)[0] ?? "";
}

export function takeTextBack(box: PromptBox): PromptBox {
  const text = offeredText(box);
  return withReplaced({ ...box, text }, takeBack(TYPED, replacedIn(box), text, leaving(box)));
}

export function dropText(box: PromptBox): PromptBox {
  return withReplaced(box, drop(TYPED, replacedIn(box), offeredText(box)));
}

/** The text stands in a node now. */
export function afterWriting(box: PromptBox): PromptBox {
  return { ...box, kept: box.text };
}

/** What stands in the box alone. */
export function ownText({ text, kept }: PromptBox): string {
  return text.trim() && text !== kept ? text : "";
}

/** What a generation is told: the typed text, then what the chosen presets add to it. */
export function joinPrompt(text: string, ...presets: ({ prompt: string } | null)[]): string {
  const prompts = presets.map((preset) => preset?.prompt.trim() ?? "");
  return prompts.reduce(
    (told, prompt) => (told.includes(prompt) ? told : [told, prompt].filter(Boolean).join(", ")),
    text.trim(),
  );
}
