import { beforeEach, expect, test, vi } from "vitest";
import type { PublishDraft } from "../../../../../shared/types/publish.ts";
import { calls, script } from "../../../api/scriptedApi.ts";
import { findSavedDraft } from "./draftList.ts";
import { draftStatusMeta, nextDraftStatus } from "./draftStatus.ts";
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

// A plain browser: nothing there keeps the drafts.
vi.mock("../../../api/bridge.ts", async () => ({
  ...(await import("../../../api/scriptedApi.ts")),
  hasDesktopBridge: false,
}));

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

test("a save sends the text as typed, and an empty answer leaves the page its own list", async () => {
  script({ "publish.save": () => [] });
  openNewDraft();
  expect(await saveForm()).toBeNull();
  expect(calls).toEqual([]);

  toggleFormPlatform("xiaohongshu");
  patchForm({ title: " ", content: "\n亮了\n" });
  const saved = await saveForm("ready");
  const fields = { title: "未命名草稿", content: "\n亮了\n", platforms: ["xiaohongshu"] };
  expect(calls).toEqual([["publish.save", { ...fields, images: [], note: "", status: "ready" }]]);
  expect(saved?.id).toMatch(/^pub-local-\d+$/);
  patchForm({ title: "灯" });
  await saveForm();
  expect(useDrafts.getState().drafts).toMatchObject([{ ...fields, id: saved?.id, title: "灯" }]);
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
