import { isRecord } from "../../../../shared/isRecord.ts";
import { isSame } from "../../../../shared/isSame.ts";
import { messageOf } from "../../../../shared/messageOf.ts";
import type { TypedValues } from "../../../../shared/types/typed.ts";
import { workReplies } from "../../../../shared/workReplies.ts";
import { api } from "../../api/bridge.ts";
import { saveBeforeLeaving } from "../projects/leaving.ts";
import { onProjectRemoved } from "../projects/projects.ts";
import { useUi } from "../ui/ui.ts";

const RETRY_MS = 5000;

/** As the core has it, by its place. */
let typed: TypedValues = {};
/** The places of what the disk didn't take. It is tried again. */
const refused = new Set<string>();
let retry: ReturnType<typeof setTimeout> | undefined;

/** The stores of the first page are there before the core has answered; null once it has. */
let waiting: (() => void)[] | null = [];

/** Calls `begin` when it is known what was typed: at once, or before the first page is drawn. */
export function whenRead(begin: () => void): void {
  if (waiting) waiting.push(begin);
  else begin();
}

export function tellRead(): void {
  const begins = waiting ?? [];
  waiting = null;
  for (const begin of begins) begin();
}

export async function readTyped(): Promise<void> {
  try {
    typed = await api.typed.all();
  } catch (error) {
    console.error("[typed]", error);
  }
}

const followers = new Set<() => void>();

/** Tells when another program has written into the places, such as one that syncs two computers. */
export const onTypedElsewhere = (listener: () => void) => void followers.add(listener);

/** The places written since the disk was last asked: its answer may be older. */
let written = new Set<string>();

/** Finds out whether another program has. What it has removed stays here. */
export async function readTypedAgain(): Promise<void> {
  written = new Set();
  const stored = await api.typed.all().catch(() => ({}));
  const changed = Object.entries(stored).filter(
    ([place, value]) => !written.has(place) && !refused.has(place) && !isSame(value, typed[place]),
  );
  if (changed.length === 0) return;
  typed = { ...typed, ...Object.fromEntries(changed) };
  for (const tell of followers) tell();
}

/** What lies in the places that begin with `name` and a slash, by the rest of their names. */
export function typedUnder(name: string): TypedValues {
  const start = `${name}/`;
  return Object.fromEntries(
    Object.entries(typed)
      .filter(([place]) => place.startsWith(start))
      .map(([place, value]) => [place.slice(start.length), value]),
  );
}

export const typedAt = (place: string): unknown => typed[place] ?? null;

/** For a place that no start reads. */
export async function readPlace(place: string): Promise<unknown> {
  if (place in typed) return typed[place];
  return api.typed.get(place).catch((error) => {
    console.error("[typed]", error);
    return null;
  });
}

/** Sends it to the disk before it returns; null forgets the place. Answers whether the disk has it. */
export async function writeTyped(place: string, value: unknown): Promise<boolean> {
  written.add(place);
  const { [place]: _, ...others } = typed;
  typed = value === null ? others : { ...others, [place]: value };
  const isNewest = () => (typed[place] ?? null) === value;
  try {
    await api.typed.keep(place, value);
  } catch (error) {
    if (!isNewest()) return false;
    if (refused.size === 0) {
      useUi.getState().toast(`刚写的内容还没有存到磁盘：${messageOf(error)}`, "error");
    }
    refused.add(place);
    retry ??= setTimeout(tryAgain, RETRY_MS);
    return false;
  }
  if (isNewest()) refused.delete(place);
  return true;
}

async function tryAgain(): Promise<void> {
  clearTimeout(retry);
  retry = undefined;
  await Promise.all([...refused].map((place) => writeTyped(place, typed[place] ?? null)));
}

saveBeforeLeaving({
  flush: tryAgain,
  hasFailed: () => refused.size > 0,
});

// Its own store may not be there yet: its page wasn't opened today.
onProjectRemoved((projectId) => {
  for (const [place, value] of Object.entries(typed)) {
    const isAbout = place.split("/")[1] === projectId;
    if (isAbout || (isRecord(value) && value.projectId === projectId)) void writeTyped(place, null);
  }
  void writeTyped(workReplies(projectId), null);
});
