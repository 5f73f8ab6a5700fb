import { randomUUID } from "node:crypto";
import { join } from "node:path";
import type { PublishDraft } from "../../../shared/types/publish.ts";
import { recordsIn } from "../../base/asRecord.ts";
import { getDataDir } from "../../base/dataFolder.ts";
import { storeFile } from "../../base/files.ts";
import { newestFirst } from "../../base/newestFirst.ts";
import { fillMissing } from "../../base/patch.ts";
import { isPictureData, keepPicture, removePicture } from "../../base/pictures.ts";
import { runState } from "../../base/runState.ts";

const SAVED_FIELDS = [
  "title",
  "content",
  "platforms",
  "images",
  "status",
  "topicId",
  "publishedAt",
  "note",
] as const satisfies (keyof PublishDraft)[];

const state = runState(() => ({
  /** As the disk has them, a new one in front. */
  drafts: null as PublishDraft[] | null,
  lastTurn: Promise.resolve() as Promise<unknown>,
  file: storeFile(
    () => join(getDataDir(), "publish-drafts.json"),
    (value): value is unknown[] => Array.isArray(value),
    "[publish] 保存失败",
  ),
}));

/** The latest saved first. */
export async function listDrafts(): Promise<PublishDraft[]> {
  return (await inTurn(load)).toSorted(newestFirst);
}

/** Fields that are absent or null keep what is stored; an empty text or list is a value. */
export function saveDraft(input: Partial<PublishDraft>): Promise<PublishDraft[]> {
  return changeDrafts((drafts) => withSaved(drafts, input));
}

export function updateDraft(id: string, patch: Partial<PublishDraft>): Promise<PublishDraft[]> {
  return changeDrafts((drafts) => {
    if (!drafts.some((draft) => draft.id === id)) throw new Error("草稿不存在，可能已被删除");
    return withSaved(drafts, { ...patch, id });
  });
}

export function removeDraft(id: string): Promise<PublishDraft[]> {
  return changeDrafts((drafts) => drafts.filter((draft) => draft.id !== id));
}

/** Settles when all changes so far are on the disk or have failed. */
export async function draftsStored(): Promise<void> {
  await state().lastTurn;
}

function newDraft(): PublishDraft {
  const now = new Date().toISOString();
  return {
    id: `pub-${randomUUID().slice(0, 8)}`,
    title: "未命名草稿",
    content: "",
    platforms: ["toutiao"],
    status: "draft",
    createdAt: now,
    updatedAt: now,
  };
}

function withSaved(drafts: PublishDraft[], input: Partial<PublishDraft>): PublishDraft[] {
  const given = SAVED_FIELDS.filter((field) => input[field] != null);
  const fields = Object.fromEntries(given.map((field) => [field, input[field]]));
  const stored = drafts.find(({ id }) => id === input.id);
  const blank = newDraft();
  if (!stored) return [{ ...blank, id: input.id || blank.id, ...fields }, ...drafts];
  const saved = { ...stored, ...fields, updatedAt: blank.updatedAt };
  return drafts.map((draft) => (draft === stored ? saved : draft));
}

/** A change counts once the disk has it. Files of pictures that no draft names any more go. */
function changeDrafts(change: (drafts: PublishDraft[]) => PublishDraft[]): Promise<PublishDraft[]> {
  return inTurn(async () => {
    const memory = state();
    const before = await load();
    const pictures = new Set(picturesOf(before));
    try {
      const drafts = await withPicturesKept(change(before), pictures);
      memory.file.writeOrFail(drafts);
      memory.drafts = drafts;
      return drafts.toSorted(newestFirst);
    } finally {
      const named = new Set(picturesOf(memory.drafts ?? []));
      const unnamed = [...pictures].filter((address) => !named.has(address));
      await Promise.all(unnamed.map(removePicture));
    }
  });
}

/** One after the other: pictures take a while to write. */
function inTurn<T>(work: () => Promise<T>): Promise<T> {
  const memory = state();
  const turn = memory.lastTurn.then(work);
  memory.lastTurn = turn.catch(() => {});
  return turn;
}

async function load(): Promise<PublishDraft[]> {
  const memory = state();
  memory.drafts ??= await readDrafts();
  return memory.drafts;
}

async function readDrafts(): Promise<PublishDraft[]> {
  const { file } = state();
  const stored = recordsIn(file.read()).map((draft) =>
    fillMissing(draft as unknown as PublishDraft, newDraft()),
  );
  if (!picturesOf(stored).some(isPictureData)) return stored;
  // Files of earlier versions hold the pictures themselves.
  try {
    const drafts = await withPicturesKept(stored);
    file.write(drafts);
    return drafts;
  } catch (error) {
    console.error("[publish] 配图没有移出草稿文件", error);
    return stored;
  }
}

function picturesOf(drafts: PublishDraft[]): string[] {
  return drafts.flatMap(({ images }) => images ?? []);
}

/** The drafts with the address of each picture; those addresses are added to `kept` too. */
async function withPicturesKept(
  drafts: PublishDraft[],
  kept = new Set<string>(),
): Promise<PublishDraft[]> {
  const result: PublishDraft[] = [];
  for (const draft of drafts) {
    if (!draft.images?.some(isPictureData)) {
      result.push(draft);
      continue;
    }
    const images: string[] = [];
    for (const image of draft.images) {
      const address = await keepPicture(image);
      kept.add(address);
      images.push(address);
    }
    result.push({ ...draft, images });
  }
  return result;
}
