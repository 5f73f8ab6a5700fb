/*
 * Checks the pure helpers behind the image form: numbering, the saved record and the missing
 * fields.
 */
import { expect, test } from "vitest";
import { draftOf, missingIn, NEW_IMAGE_FORM, nextImageId } from "./imageProviders.ts";

// Only a whole "image-" plus digits counts: "image-7a" and "Image-8" are passed over, and
// "image-09" reads as 9, giving 10.
test.each([
  [["emberquill", "image-1", "image-3"], "image-4"],
  [["image-preview", "image-7a", "Image-8", "image-09"], "image-10"],
  [[], "image-1"],
])("after %j comes %s", (ids, next) => {
  expect(nextImageId(ids.map((id) => ({ id })))).toBe(next);
});

const filled = {
  ...{ ...NEW_IMAGE_FORM, name: " 中转 ", address: " https://a.example/v1// " },
  ...{ apiKey: " key ", model: " flux " },
};

test("the record is what was typed, without blanks and slashes at its ends", () => {
  expect(draftOf(filled)).toEqual({
    ...{ id: "image-preview", label: "中转", baseUrl: "https://a.example/v1", apiKey: "key" },
    ...{ models: ["flux"], enabled: true, isCustom: true },
  });
  expect(draftOf(NEW_IMAGE_FORM)).toMatchObject({ label: "生图通道", models: [] });
});

// A missing key doesn't block saving, a blank counts as unfilled, and the protocol is judged
// before the texts.
test.each([
  [{ apiKey: "" }, false],
  [{ name: "", model: " " }, "还没填写：供应商名称、模型名"],
  [{ protocol: "dashscope" } as const, "接口协议选「OpenAI 兼容」才能保存"],
])("a form with %o lacks: %s", (fields, expected) => {
  expect(missingIn({ ...filled, ...fields })).toBe(expected);
});
