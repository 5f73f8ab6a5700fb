import { beforeEach, expect, test, vi } from "vitest";
import type { PublishDraft } from "../../../../../shared/types/publish.ts";
import { calls, later, script } from "../../../api/scriptedApi.ts";
import { findSavedDraft } from "./draftList.ts";
import { draftStatusMeta, nextDraftStatus } from "./draftStatus.ts";
import { onPickImages } from "./pictures.ts";
import {
  closeEditor,
  hasUnsavedDraft,
  openEdit,
  openNewDraft,
  patchForm,
  saveForm,
  toggleFormPlatform,
  useDraftEditor,
} from "./useDraftEditor.ts";
import { useDrafts } from "./useDrafts.ts";

vi.mock("../../../api/bridge.ts", () => import("../../../api/scriptedApi.ts"));

vi.mock("../../../browser/readFileAsDataUrl.ts", () => ({ readFileAsDataUrl: async () => "" }));

const draft = (id: string, fields: Partial<PublishDraft> = {}): PublishDraft => ({
  id,
  title: "灯",
  content: "亮了",
  platforms: ["douyin"],
  status: "draft",
  createdAt: "",
  updatedAt: "",
  ...fields,
});

beforeEach(() => {
  closeEditor();
  useDrafts.setState({ drafts: [] });
});

test("a new draft is found by what it holds, not by its place", () => {
  const answer = [draft("other", { title: "别的" }), draft("known"), draft("new")];
  const sent = { title: "灯", content: "亮了" };
  expect(findSavedDraft(answer, sent, new Set(["known"]))?.id).toBe("new");
  expect(findSavedDraft(answer, { ...sent, id: "known" }, new Set())?.id).toBe("known");
});

test("a save sends the text as typed, and goes on with what was stored", async () => {
  const fields: Partial<PublishDraft> = {
    title: "未命名草稿",
    content: "\n亮了\n",
    platforms: ["xiaohongshu"],
  };
  script({ "publish.save": () => [draft("a", fields)] });
  openNewDraft();
  expect(await saveForm()).toBeNull();
  expect(calls).toEqual([]);

  toggleFormPlatform("xiaohongshu");
  patchForm({ title: " ", content: "\n亮了\n" });
  const saved = await saveForm("ready");
  expect(calls).toEqual([
    ["publish.save", { ...fields, images: [], note: "", brokenOff: [], status: "ready" }],
  ]);
  expect(useDrafts.getState().drafts).toEqual([saved]);
  expect(useDraftEditor.getState().form).toMatchObject({ ...fields, id: "a" });
});

test.each([
  ["one that was typed here joins it as a draft of its own", "雨停了", undefined, "雨停了"],
  ["a new title alone leaves it", "亮了", "a", "别处写的"],
])("over a text that another program has stored, %s", async (_, content, id, saved) => {
  script({
    "publish.drafts": () => [draft("a", { content: "别处写的" })],
    "publish.save": () => [],
  });
  openEdit(draft("a"));
  patchForm({ title: "钟", content });
  await saveForm();
  const [, sent] = calls.find(([name]) => name === "publish.save") ?? [];
  expect({ id: undefined, ...(sent as object) }).toMatchObject({ id, title: "钟", content: saved });
});

test("pictures on their way into a draft don't end in the next one", async () => {
  const address = later<string>();
  script({ "publish.keepPicture": () => address.promise, "publish.dropPictures": () => {} });
  openEdit(draft("a"));
  const picking = onPickImages([new File([], "灯.png", { type: "image/png" })]);
  openEdit(draft("b"));
  address.give("/a.png");
  await picking;
  expect(useDraftEditor.getState().form).toMatchObject({ id: "b", images: [] });
  expect(calls).toContainEqual(["publish.dropPictures", ["/a.png"]]);
});

test("closing would lose only what was changed", () => {
  const isUnsaved = () => hasUnsavedDraft(useDraftEditor.getState());
  openEdit(draft("a", { images: ["/a.png"] }));
  expect(isUnsaved()).toBe(false);
  patchForm({ images: [] });
  expect(isUnsaved()).toBe(true);
  patchForm({ images: ["/a.png"] });
  expect(isUnsaved()).toBe(false);
});

test("a status that nobody knows goes back to the beginning", () => {
  expect(draftStatusMeta("parked")).toMatchObject({ label: "parked", action: "退回草稿" });
  const status = "parked" as PublishDraft["status"];
  expect(
    ["draft", "ready", "published", status].map((s) => nextDraftStatus(s as typeof status)),
  ).toEqual(["ready", "published", "draft", "draft"]);
});
