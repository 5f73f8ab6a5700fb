import { expect, test, vi } from "vitest";
import type { DoubaoVideoTask } from "../../../../shared/types/doubao.ts";
import type { ProjectBrief } from "../../../../shared/types/project.ts";
import type { SessionBrief } from "../../../../shared/types/session.ts";
import { projectRow, sessionRow, videoRow } from "./taskRows.ts";

const updatedAt = "2026-03-01T16:05:09.000Z";

test("rows tell what was done, and when by the creator's own clock", () => {
  vi.stubEnv("TZ", "Asia/Shanghai");
  const session = { id: "s", title: "灯塔", status: "idle", messageCount: 2, updatedAt };
  expect(sessionRow(session as SessionBrief)).toMatchObject({
    title: "灯塔",
    detail: "对话 · 2 条消息 · 2026-03-02 00:05",
  });

  const task = { prompt: "雨".repeat(41), model: "m", ratio: "16:9", durationSec: 5 };
  expect(videoRow({ ...task, createdAt: updatedAt } as DoubaoVideoTask)).toMatchObject({
    title: "雨".repeat(40),
    detail: "豆包免费通道 · m · 16:9 · 5s · 2026-03-02 00:05",
    awaited: "雨".repeat(41),
  });

  const brief = {
    kind: "comic_drama",
    title: "潮信",
    chapterCount: 3,
    wordCount: 12_486,
    updatedAt,
  };
  expect(projectRow(brief as ProjectBrief).detail).toBe("漫剧 · 3 话 · 12,486 字 · 2026-03-02");
  const strange = { ...brief, kind: "opera" } as unknown as ProjectBrief;
  expect(projectRow(strange).detail).toMatch(/^ · 3 章/);
  expect(sessionRow({ ...session, updatedAt: "" } as SessionBrief).detail).toBe("对话 · 2 条消息");
});

test.each([
  ["idle", "待续"],
  ["error", "异常"],
  ["thinking", "进行中"],
  ["streaming", "进行中"],
])("a session that is %s shows %s", (status, label) => {
  expect(
    sessionRow({ status, messageCount: 0, updatedAt } as unknown as SessionBrief).status.label,
  ).toBe(label);
});

test.each([
  ["pending", "待生成"],
  ["running", "生成中"],
  ["done", "已完成"],
  ["error", "失败"],
])("a video task that is %s shows %s", (status, label) => {
  const task = { status, prompt: "", createdAt: updatedAt } as DoubaoVideoTask;
  expect(videoRow(task).status.label).toBe(label);
});
