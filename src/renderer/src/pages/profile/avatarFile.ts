import type { AccountResult } from "../../../../shared/types/account.ts";

/** The settings file holds the picture and is written whole at every change. */
const MOST_BYTES = 512 * 1024;

export function validateAvatarFile(file: Pick<File, "type" | "size"> | undefined): AccountResult {
  const failure = (message: string) => ({ ok: false, message });
  if (!file) return failure("没有选择文件");
  if (!file.type.startsWith("image/")) return failure("请选择图片文件（png / jpg / webp）");
  if (file.size === 0) return failure("文件为空，请重新选择");
  if (file.size > MOST_BYTES) {
    return failure(`头像需小于 512KB（当前 ${Math.round(file.size / 1024)}KB）`);
  }
  return { ok: true, message: "ok" };
}

/** An empty text stands for no picture. */
export function isImageDataUrl(text: string | undefined): boolean {
  return !text || /^data:image\/(png|jpeg|jpg|webp|gif);base64,/.test(text);
}
