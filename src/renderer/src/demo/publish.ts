import type { BridgeApi } from "../../../shared/contract.ts";
import { newestFirst } from "../../../shared/newestFirst.ts";
import { PICTURES } from "../../../shared/pictureAddresses.ts";
import { withChangedDraft, withSavedDraft } from "../../../shared/savedDraft.ts";
import type { PublishDraft } from "../../../shared/types/publish.ts";
import { storedList } from "./frame/db.ts";
import { keepPicture, removePicture } from "./frame/pictures.ts";
import { typed } from "./typed.ts";

const stored = storedList<PublishDraft>("publish.drafts");

const picturesIn = (drafts: PublishDraft[]) => drafts.flatMap(({ images }) => images ?? []);

async function change(make: (drafts: PublishDraft[]) => PublishDraft[]): Promise<PublishDraft[]> {
  const pictures = picturesIn(stored.read());
  const drafts = stored.change(make);
  await dropPictures(pictures);
  return drafts.toSorted(newestFirst);
}

/** Those go that no draft names any more, neither a saved one nor one that is being written. */
async function dropPictures(addresses: string[]): Promise<void> {
  const saved = picturesIn(stored.read());
  const written = JSON.stringify(await typed.all());
  for (const address of addresses) {
    if (!saved.includes(address) && !written.includes(address)) removePicture(address);
  }
}

export const publish: BridgeApi["publish"] = {
  drafts: async () => stored.read().toSorted(newestFirst),
  save: (draft = {}) => change((drafts) => withSavedDraft(drafts, draft)),
  update: (id, patch) => change((drafts) => withChangedDraft(drafts, id, patch)),
  remove: (id) => change((drafts) => drafts.filter((draft) => draft.id !== id)),
  async keepPicture(dataUrl) {
    const address = PICTURES + crypto.randomUUID();
    keepPicture(address, dataUrl);
    return address;
  },
  dropPictures,
  copyForPlatform: async ({ platform }) => ({ ok: true, text: `【${platform}】预览模式文案` }),
  openPlatform: async () => {},
};
