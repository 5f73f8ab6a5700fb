import { cutText } from "../../shared/text.ts";
import { sceneHeadings } from "../../shared/work/sceneHeadings.ts";
import { SCRIPT_AT_ONCE } from "./prompts/episodes.ts";

/** A piece of a script; `isScene`: a scene begins with it. */
export interface ScriptPart {
  text: string;
  isScene: boolean;
}

/** The script at its scene headings, and between paragraphs where there are none. No part is longer. */
export function splitScript(script: string, longest: number): ScriptPart[] {
  const lines = script.trim().split(/(?<=\n)/);
  const starts = sceneHeadings(lines);
  // What stands above the first scene goes with it.
  return [0, ...starts.slice(1)].flatMap((start, place) =>
    inPieces(lines.slice(start, starts[place + 1]), longest).map((text, piece) => ({
      text,
      isScene: starts.length > 0 && piece === 0,
    })),
  );
}

/** Whole lines, as many as fit; a longer one at the end of a sentence. */
function inPieces(lines: string[], longest: number): string[] {
  const pieces = [""];
  for (const unit of lines.flatMap((line) => unitsOf(line, longest))) {
    const last = pieces.at(-1) ?? "";
    if (last && last.length + unit.length > longest) pieces.push(unit);
    else pieces[pieces.length - 1] = last + unit;
  }
  return pieces;
}

function unitsOf(line: string, longest: number): string[] {
  if (line.length <= longest) return [line];
  return line.split(/(?<=[。！？!?…])/).flatMap((sentence) => {
    const cuts: string[] = [];
    for (let rest = sentence; rest; rest = rest.slice(cuts.at(-1)?.length)) {
      cuts.push(cutText(rest, longest));
    }
    return cuts;
  });
}

/**
 * The script of some scenes of `count`, numbered from 0. Where it doesn't tell its scenes apart in the
 * same way, what stands about there in it.
 */
export function scriptOfScenes(script: string, count: number, from: number, to: number): string {
  const parts = splitScript(script, Number.POSITIVE_INFINITY);
  if (parts.length === count) return textOf(parts.slice(from, to));
  if (script.length <= SCRIPT_AT_ONCE) return script;
  const scene = script.length / count;
  const begin = Math.max(0, from - 2) * scene;
  const end = (to + 2) * scene;
  let at = 0;
  const near = script.split(/(?<=\n)/).filter((line) => {
    const start = at;
    at += line.length;
    return at > begin && start < end;
  });
  return near.join("").trim();
}

export function textOf(parts: readonly ScriptPart[]): string {
  return parts
    .map(({ text }) => text)
    .join("")
    .trim();
}
