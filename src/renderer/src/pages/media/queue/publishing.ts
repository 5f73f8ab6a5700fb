import { messageOf } from "../../../../../shared/messageOf.ts";
import { fittingPart } from "../../../../../shared/platformLength.ts";
import type { PublishDraft, PublishPlatform } from "../../../../../shared/types/publish.ts";
import { api } from "../../../api/bridge.ts";
import { copyText } from "../../../browser/clipboard.ts";
import { copyAndTell } from "../../../stores/ui/copyAndTell.ts";
import { useUi } from "../../../stores/ui/ui.ts";
import { countWords } from "../../../text/format.ts";
import { UNVERIFIED } from "../composer/articlePrompt.ts";
import { draftStatusMeta, nextDraftStatus } from "../drafts/draftStatus.ts";
import { platformName } from "../drafts/platforms.ts";
import { showDrafts } from "../drafts/useDrafts.ts";

const { toast } = useUi.getState();

/** How much of the text is copied, where the platform doesn't take all of it. */
export function copiedPart({ content }: PublishDraft, platform: PublishPlatform): string {
  const copied = countWords(fittingPart(content, platform));
  const all = countWords(content);
  return copied < all ? `正文 ${all.toLocaleString()} 字中的前 ${copied} 字` : "";
}

/** What is copied holds facts that the model wasn't sure of. */
export const isUnverified = ({ title, content }: PublishDraft, platform: PublishPlatform) =>
  (title + fittingPart(content, platform)).includes(UNVERIFIED);

function copiedText(draft: PublishDraft, platform: PublishPlatform): string {
  const part = copiedPart(draft, platform);
  return `已复制${platformName(platform)}适配文案${part && `（${part}）`}`;
}

/** Copies what the creator pastes into the platform's own page. */
export async function copyDraftFor(draft: PublishDraft, platform: PublishPlatform): Promise<void> {
  try {
    const { ok, text } = await api.publish.copyForPlatform({ id: draft.id, platform });
    if (!ok) return toast("未找到该草稿，可能已被删除", "error");
    const advice = isUnverified(draft, platform) ? `；「${UNVERIFIED}」的地方请核实后再发布` : "";
    const done = copiedText(draft, platform) + advice;
    await copyAndTell(text, done, "复制失败，请检查剪贴板权限后重试");
  } catch (error) {
    toast(messageOf(error, "复制失败"), "error");
  }
}

export async function advanceDraft({ id, status }: PublishDraft): Promise<void> {
  const next = nextDraftStatus(status);
  try {
    await updateDraft(id, next);
    toast(`已标记为「${draftStatusMeta(next).label}」`, "success");
  } catch (error) {
    toast(messageOf(error, "状态更新失败"), "error");
  }
}

async function updateDraft(id: string, status: PublishDraft["status"]): Promise<void> {
  const patch = {
    status,
    ...(status === "published" && { publishedAt: new Date().toISOString() }),
  };
  showDrafts(await api.publish.update(id, patch));
}

/** A failure is told, and thrown again for the dialog that asked. */
export async function confirmDelete({ id }: PublishDraft): Promise<void> {
  try {
    showDrafts(await api.publish.remove(id));
    toast("草稿已删除", "success");
  } catch (error) {
    toast(messageOf(error, "删除失败"), "error");
    throw error;
  }
}

/**
 * Copies the platform's text, opens its page and marks the draft as published, which counts only when
 * the page opened. Answers whether all went well; the creator publishes on that page.
 */
export async function confirmPublish(
  draft: PublishDraft,
  platform: PublishPlatform,
): Promise<boolean> {
  const { id } = draft;
  try {
    const { ok, text } = await api.publish.copyForPlatform({ id, platform });
    if (!ok) throw new Error("平台适配文案生成失败，请先保存草稿后重试");
    const isCopied = await copyText(text);
    await api.publish.openPlatform(platform);
    await updateDraft(id, "published");
    if (isCopied) {
      toast(`${copiedText(draft, platform)}并打开发布页；请在平台页面确认发布`, "success");
    } else toast("已打开发布页；剪贴板写入失败，请手动复制文案后发布");
    return true;
  } catch (error) {
    toast(messageOf(error, "发布流程启动失败"), "error");
    return false;
  }
}

export async function openPlatformPage(platform: PublishPlatform): Promise<void> {
  try {
    await api.publish.openPlatform(platform);
    toast(`已打开${platformName(platform)}创作页；建议先在发布队列复制适配文案`);
  } catch (error) {
    toast(messageOf(error, "打开平台页失败"), "error");
  }
}
