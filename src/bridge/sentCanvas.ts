// Each save of a canvas holds all of it: tens of thousands of cards and edges in a long work, of which
// one has changed. So the core keeps those it has got, in their order, and the others' places stand for
// them.

import { frozen } from "../shared/frozen.ts";
import { isRecord } from "../shared/isRecord.ts";
import type { ToCore, ToPage } from "./messages.ts";

/** New records, or the places of some that the core has; `to` isn't among them. */
type Run = { records: object[] } | { from: number; to: number };

/** In the place of both lists. */
export interface SentCanvas {
  /** How many records the core has by now; with none it begins anew. */
  known: number;
  nodes: Run[];
  edges: Run[];
}

/** Records that a canvas no longer has, beyond as many as it has itself. */
const LEFT_OVER = 10_000;

/** A list of records in a patch of a project, wherever else it may be of another kind. */
function canvasIn({ operation, args }: ToCore): Record<string, unknown> | null {
  const patch = args[1];
  return operation === "projects.update" && isRecord(patch) && isRecord(patch.canvas)
    ? patch.canvas
    : null;
}

const isRecordList = (value: unknown): value is object[] =>
  Array.isArray(value) && value.every(isRecord);

export function pageCanvas() {
  let places = new Map<object, number>();

  function runsOf(records: readonly object[]): Run[] {
    const runs: Run[] = [];
    for (const record of records) {
      const last = runs.at(-1);
      const place = places.get(record);
      if (place === undefined) {
        // Whoever wrote into one would change what only the page has.
        places.set(frozen(record), places.size);
        if (last && "records" in last) last.records.push(record);
        else runs.push({ records: [record] });
      } else if (last && "to" in last && last.to === place) last.to += 1;
      else runs.push({ from: place, to: place + 1 });
    }
    return runs;
  }

  return {
    pack(message: ToCore): ToCore {
      const canvas = canvasIn(message);
      if (!canvas) return message;
      const { nodes, edges, ...others } = canvas;
      if (!isRecordList(nodes) || !isRecordList(edges)) return message;
      if (places.size > 2 * (nodes.length + edges.length) + LEFT_OVER) places = new Map();
      const known = places.size;
      const sent = { known, nodes: runsOf(nodes), edges: runsOf(edges) };
      const patch = { ...(message.args[1] as object), canvas: others };
      return { ...message, args: { ...message.args, 1: patch }, canvas: sent };
    },
    /** After a failure the next save has everything again: the core may not have got it. */
    hear(message: ToPage): ToPage {
      if ("error" in message) places = new Map();
      return message;
    },
  };
}

export function coreCanvas() {
  let received: object[] = [];

  function recordsOf(runs: readonly Run[]): object[] {
    return runs.flatMap((run) => {
      if ("records" in run) {
        for (const record of run.records) received.push(record);
        return run.records;
      }
      return received.slice(run.from, run.to);
    });
  }

  return {
    unpack({ canvas, ...message }: ToCore): ToCore {
      if (!canvas) return message;
      if (canvas.known === 0) received = [];
      // One that never came would put another record in each later place.
      if (canvas.known !== received.length) throw new Error("画布没有完整送达，请再试一次");
      const lists = { nodes: recordsOf(canvas.nodes), edges: recordsOf(canvas.edges) };
      const patch = message.args[1] as { canvas: object };
      const whole = { ...patch, canvas: { ...lists, ...patch.canvas } };
      return { ...message, args: { ...message.args, 1: whole } };
    },
  };
}
