import type { CapcutDraft } from "./types/capcut.ts";

/** Ends the error of a draft whose payload lies in the data folder. */
export const PAYLOAD_SAVED = "（已保存草稿 JSON，可按剪映小助手技能手动执行）";

/** Whether a failed draft can be made by hand: the payload may not have been written either. */
export function payloadWasSaved({ error }: Pick<CapcutDraft, "error">): boolean {
  return error?.endsWith(PAYLOAD_SAVED) ?? false;
}

/** The error alone, for where its end is said in other words. */
export const errorAlone = (error: string) => error.replace(PAYLOAD_SAVED, "");

/** Begins the error of a draft whose service never answered: a second try may make a second draft. */
export const MAY_BE_MADE = "草稿可能已经生成，请先到草稿服务里查看";

export function mayBeMade({ error }: Pick<CapcutDraft, "error">): boolean {
  return error?.startsWith(MAY_BE_MADE) ?? false;
}
