import { expect, test, vi } from "vitest";
import type { Chapter, Project } from "../../../../shared/types/project.ts";
import { withEdit } from "../../../../shared/work/projectEdit.ts";
import { script } from "../../api/scriptedApi.ts";
import { saveScript } from "./chapterWrites.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const SHOWN = { id: "c", title: "灯塔", content: "灯灭了。", status: "idea" } as Chapter;
const ELSEWHERE = "灯灭了。雾散了。";

test.each([
  ["an untouched script leaves what was stored elsewhere", SHOWN.content, ELSEWHERE, undefined],
  ["a typed one keeps it beside", "灯又亮了。", "灯又亮了。", [{ text: ELSEWHERE }]],
])("%s", async (_, text, content, keptTexts) => {
  let stored = {
    id: "w",
    volumes: [{ id: "v", chapters: [{ ...SHOWN, content: ELSEWHERE }] }],
  } as unknown as Project;
  script({
    "projects.get": () => stored,
    "projects.edit": (_, edit) => {
      stored = withEdit(stored, edit) ?? stored;
      return stored;
    },
  });
  await saveScript("w", SHOWN, text, false);
  const [chapter] = stored.volumes[0]?.chapters ?? [];
  expect(chapter).toMatchObject({ content, status: "drafted" });
  if (keptTexts) expect(chapter?.keptTexts).toMatchObject(keptTexts);
});
