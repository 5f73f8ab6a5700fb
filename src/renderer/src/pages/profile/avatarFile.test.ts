import { expect, test } from "vitest";
import { isImageDataUrl, validateAvatarFile } from "./avatarFile.ts";

test.each([
  [undefined, "没有选择文件"],
  [{ type: "", size: 5 }, "请选择图片文件（png / jpg / webp）"],
  [{ type: "image/png", size: 0 }, "文件为空，请重新选择"],
  [{ type: "image/gif", size: 524_288 }, "ok"],
  [{ type: "image/png", size: 600_000 }, "头像需小于 512KB（当前 586KB）"],
])("the file %j: %s", (file, message) => {
  expect(validateAvatarFile(file)).toEqual({ ok: message === "ok", message });
});

test.each([
  ["", true],
  ["data:image/webp;base64,AA", true],
  ["data:image/svg+xml;base64,AA", false],
  ["data:image/png,AA", false],
])("%j is a picture to show: %s", (text, expected) => {
  expect(isImageDataUrl(text)).toBe(expected);
});
