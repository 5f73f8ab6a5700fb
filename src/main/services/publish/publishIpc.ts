import type {
  PublishCopyRequest,
  PublishCopyResult,
  PublishPlatform,
} from "../../../shared/types/publish.ts";
import { platform } from "../../base/currentPlatform.ts";
import { handle } from "../../base/handlers.ts";
import { onQuit } from "../../base/quit.ts";
import {
  draftsStored,
  dropDraftPictures,
  keepDraftPicture,
  listDrafts,
  removeDraft,
  saveDraft,
  updateDraft,
} from "./drafts.ts";
import { formatForPlatform } from "./platformText.ts";

/** Where the creator publishes by hand. */
const PLATFORM_URLS: Record<PublishPlatform, string> = {
  xiaohongshu: "https://creator.xiaohongshu.com/publish/publish",
  toutiao: "https://mp.toutiao.com/profile_v4/graphic/publish",
  wechatMp: "https://mp.weixin.qq.com/",
  douyin: "https://creator.douyin.com/creator-micro/content/upload",
};

export function registerPublishIpc(): void {
  handle("publish", {
    drafts: listDrafts,
    save: (draft) => saveDraft(draft ?? {}),
    update: updateDraft,
    remove: removeDraft,
    keepPicture: keepDraftPicture,
    dropPictures: dropDraftPictures,
    copyForPlatform,
    openPlatform,
  });
  onQuit(draftsStored);
}

async function copyForPlatform(request: PublishCopyRequest): Promise<PublishCopyResult> {
  const draft = (await listDrafts()).find(({ id }) => id === request.id);
  return draft
    ? { ok: true, text: formatForPlatform(draft, request.platform) }
    : { ok: false, text: "" };
}

/** A platform that a stored draft names and nobody knows gets the page for articles. */
async function openPlatform(id: string): Promise<void> {
  await platform().openExternal(PLATFORM_URLS[id as PublishPlatform] ?? PLATFORM_URLS.toutiao);
}
