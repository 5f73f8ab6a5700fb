import type { BridgeApi } from "../../../shared/contract.ts";

const none = async () => [];

/** The media studio itself holds the drafts of a preview. */
export const publish: BridgeApi["publish"] = {
  drafts: none,
  save: none,
  update: none,
  remove: none,
  keepPicture: async (dataUrl) => dataUrl,
  dropPictures: async () => {},
  copyForPlatform: async ({ platform }) => ({ ok: true, text: `【${platform}】预览模式文案` }),
  openPlatform: async () => {},
};
