import { newestFirst } from "../../../shared/newestFirst.ts";
import { withChangedDraft, withSavedDraft } from "../../../shared/savedDraft.ts";
import { list } from "../../../shared/shape.ts";
import { type PublishDraft, publishDraft } from "../../../shared/types/publish.ts";
import { isPictureData, keepPicture, removePicture } from "../../base/pictures.ts";
import { runState } from "../../base/runState.ts";
import { createStore } from "../../base/store.ts";
import { namedNowhere } from "../typed/typed.ts";

const store = createStore({
  name: "publish-drafts.json",
  title: "发布草稿",
  shape: list(publishDraft),
  open: (stored): PublishDraft[] => stored ?? [],
  close: (drafts) => drafts,
});

const state = runState(() => ({
  lastTurn: Promise.resolve() as Promise<unknown>,
  havePicturesMoved: false,
}));

/** The latest saved first. */
export async function listDrafts(): Promise<PublishDraft[]> {
  return (await inTurn(load)).toSorted(newestFirst);
}

export function saveDraft(input: Partial<PublishDraft>): Promise<PublishDraft[]> {
  return changeDrafts(
    (drafts, images) => withSavedDraft(drafts, { ...input, images }),
    input.images,
  );
}

export function updateDraft(id: string, patch: Partial<PublishDraft>): Promise<PublishDraft[]> {
  return changeDrafts(
    (drafts, images) => withChangedDraft(drafts, id, { ...patch, images }),
    patch.images,
  );
}

export function removeDraft(id: string): Promise<PublishDraft[]> {
  return changeDrafts((drafts) => drafts.filter((draft) => draft.id !== id));
}

/** Settles when all changes so far are on the disk or have failed. */
export async function draftsStored(): Promise<void> {
  await state().lastTurn;
}

/** For a draft that isn't saved yet; answers the picture's address. */
export const keepDraftPicture = (dataUrl: string) => inTurn(() => keepPicture(dataUrl));

/** Pictures were taken out of a draft that isn't saved, or it was given up. */
export const dropDraftPictures = (addresses: string[]) => inTurn(() => removeUnnamed(addresses));

/** Files of pictures go that no draft names any more, neither a saved one nor one that is being written. */
async function removeUnnamed(addresses: string[]): Promise<void> {
  const saved = new Set(picturesOf(store.get()));
  const unsaved = addresses.filter((address) => !saved.has(address));
  if (unsaved.length === 0) return;
  // While nobody can tell, a picture that is too many does no harm.
  const unnamed = await namedNowhere(unsaved).catch(() => []);
  await Promise.all(unnamed.map(removePicture));
}

/** A change counts once the disk has it. It gets the addresses of `images`. */
function changeDrafts(
  change: (drafts: PublishDraft[], images?: string[]) => PublishDraft[],
  images?: string[],
): Promise<PublishDraft[]> {
  return inTurn(async () => {
    const pictures = new Set(picturesOf(await load()));
    try {
      const addresses = images && (await addressesOf(images, pictures));
      return store.change("fail", (drafts) => change(drafts, addresses)).toSorted(newestFirst);
    } finally {
      await removeUnnamed([...pictures]);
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

/** Files of earlier versions hold the pictures themselves. */
async function load(): Promise<PublishDraft[]> {
  const memory = state();
  const stored = store.get();
  if (memory.havePicturesMoved || !picturesOf(stored).some(isPictureData)) return stored;
  memory.havePicturesMoved = true;
  try {
    const drafts = await withPicturesInFiles(stored);
    const moved = new Map(stored.map((draft, place) => [draft, drafts[place]]));
    return store.change("ignore", (all) => all.map((draft) => moved.get(draft) ?? draft));
  } catch (error) {
    console.error("[publish] 配图没有移出草稿文件", error);
    return stored;
  }
}

function picturesOf(drafts: PublishDraft[]): string[] {
  return drafts.flatMap(({ images }) => images ?? []);
}

async function withPicturesInFiles(drafts: PublishDraft[]): Promise<PublishDraft[]> {
  const result: PublishDraft[] = [];
  for (const draft of drafts) {
    const { images = [] } = draft;
    const isMoved = !images.some(isPictureData);
    result.push(isMoved ? draft : { ...draft, images: await addressesOf(images) });
  }
  return result;
}

/** Each is added to `written` once it is. */
async function addressesOf(images: string[], written = new Set<string>()): Promise<string[]> {
  const addresses: string[] = [];
  for (const image of images) {
    const address = await keepPicture(image);
    written.add(address);
    addresses.push(address);
  }
  return addresses;
}
