import type { Json } from "../json.ts";
import type { Turn } from "../jsonStep.ts";
import type { PromptContext } from "../prompts/dispatcher.ts";

interface Plan<R> {
  /** What is planned, "全书" for example, and what it consists of. */
  whole: string;
  unit: string;
  wanted: number;
  atOnce: number;
  promptAfter: (found: readonly R[]) => PromptContext;
  read: (value: Json, before: number) => R[];
}

/** Asks for as many volumes or chapters at a time as a model can plan in one reply. */
export function planInTurns<R>({ whole, unit, wanted, atOnce, promptAfter, read }: Plan<R>) {
  let isEnded = false;
  return (found: readonly R[]): Turn<R> | null => {
    const before = found.length;
    if (isEnded || before >= wanted) return null;
    const count = Math.min(atOnce, wanted - before);
    const last = before + count;
    const part = count < wanted ? `第 ${before + 1}-${last} ${unit}` : undefined;
    const range = [
      `${whole}共 ${wanted} ${unit}，分几次规划。`,
      `这次只写${part}，共 ${count} ${unit}，紧接前面已有的提纲。`,
      last < wanted && `到第 ${wanted} ${unit}才收尾，这次不要收尾。`,
    ];
    return {
      prompt: {
        ...promptAfter(found),
        count,
        about: part ? [{ title: "本次范围", body: range.filter(Boolean).join("") }] : [],
      },
      part,
      done: before / wanted,
      doneAfter: last / wanted,
      read: (value) => read(value, before),
      take(records, isWhole) {
        // The model may see the end of the story sooner.
        isEnded = isWhole && last === wanted;
        return records;
      },
    };
  };
}
