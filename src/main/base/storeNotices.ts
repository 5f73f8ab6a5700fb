import { heldSentence } from "./files.ts";
import { notify, settle } from "./notices.ts";
import { pushToRenderer } from "./push.ts";
import { runState } from "./runState.ts";

/** Nobody is told of the troubles of a store without a title. */
interface Named {
  name: string;
  title?: string;
}

/** The stores that have told of changes which the disk doesn't have yet. */
const unwritten = runState(() => new Set<string>());

export const isAnythingUnwritten = (): boolean => unwritten().size > 0;

function markUnwritten({ name, title }: Named): void {
  if (!title || unwritten().has(name)) return;
  unwritten().add(name);
  pushToRenderer("noticesWaiting", undefined);
}

/** Once, until the file is written. */
export function tellUnwritten(store: Named, { message }: Error): void {
  markUnwritten(store);
  const sentence = `${store.title}还没有存到磁盘上，程序开着时仍会重试：${message}`;
  tell(store, "unwritten", sentence);
}

export function settleUnwritten({ name }: Named): void {
  settle(`${name} unwritten`);
  if (unwritten().delete(name)) pushToRenderer("noticesWaiting", undefined);
}

/** Once, until the file can be read. */
export function tellHeld(store: Named, changes: unknown[] = []): void {
  if (changes.length > 0) markUnwritten(store);
  const { title = "", name } = store;
  tell(store, "held", `${heldSentence(title, name)}在那之前的改动还没有存到磁盘上。`);
}

export function tellRead(store: Named): void {
  const wasTold = settle(`${store.name} held`);
  if (wasTold) tell(store, "read", `刚才被占用的${store.title}已经读到了。`);
}

export function tellDamaged(store: Named): void {
  const { title, name } = store;
  const sentence = `${title}的文件（${name}）已损坏，这次从头开始；损坏的文件会留在数据文件夹里。`;
  tell(store, "damaged", sentence);
}

function tell({ name, title }: Named, matter: string, sentence: string): void {
  if (title) notify(`${name} ${matter}`, sentence);
}
