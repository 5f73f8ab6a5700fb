import type { Shot } from "../../../../../shared/types/project.ts";
import { PARAMETERS, withoutParameters } from "../../../../../shared/videoParameters.ts";

export type PromptedShot = Partial<Pick<Shot, "visualPrompt" | "dialogue">>;

const lines = (...pieces: string[]) => pieces.filter(Boolean).join("\n");

function dialogueLine({ dialogue = "" }: PromptedShot): string {
  return dialogue.trim() && `台词：${dialogue.trim()}`;
}

/** What a shot's video is asked for with. */
export function composeDoubaoPrompt(shot: PromptedShot = {}, extra = ""): string {
  return lines(
    withoutParameters((shot.visualPrompt ?? "").trim()),
    dialogueLine(shot),
    extra.trim(),
  );
}

/**
 * The prompt that carries the parameters along, to be stored as the shot's visual prompt: the shot's own
 * dialogue isn't repeated in it, nor are older parameters.
 */
export function composeGatewayPrompt({
  prompt = "",
  shot = {},
  model = "",
  ratio = "",
  resolution = "",
  durationSec,
}: {
  prompt?: string;
  shot?: PromptedShot;
  model?: string;
  ratio?: string;
  resolution?: string;
  durationSec: number;
}): string {
  const text = prompt.trim() || (shot.visualPrompt ?? "").trim();
  const base = withoutParameters(withoutBlock(text, dialogueLine(shot)));
  const tags = [model.trim(), ratio, resolution, `${durationSec}s`].filter(Boolean);
  return lines(base, PARAMETERS + tags.join(" · "));
}

/** Takes the last place out where the block fills whole lines. */
function withoutBlock(text: string, block: string): string {
  const start = block ? `\n${text}\n`.lastIndexOf(`\n${block}\n`) : -1;
  if (start < 0) return text;
  return lines(text.slice(0, start).trim(), text.slice(start + block.length).trim());
}
