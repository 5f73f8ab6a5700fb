import { expect, test } from "vitest";
import type { DoubaoTaskPatch, DoubaoVideoTask } from "../../../../../shared/types/doubao.ts";
import { applyTaskPatch, canTaskTransition } from "./taskRules.ts";

const NOWHERE = "标记完成前请填写视频链接或本地路径";
const NO_PLACE = "视频链接需为 http(s) 地址、file:// 或本地路径";

const task = (fields: Partial<DoubaoVideoTask>) =>
  ({ id: "dvt-1", status: "pending", prompt: "雨夜", ...fields }) as DoubaoVideoTask;

test.each([
  ["pending", "done", true],
  ["error", "running", true],
  ["done", "done", true],
  ["done", "pending", false],
  ["error", "done", true],
  ["running", "pending", false],
] as const)("a task that is %s may become %s: %s", (from, to, isAllowed) => {
  expect(canTaskTransition(from, to)).toBe(isAllowed);
});

test.each<[Partial<DoubaoVideoTask>, DoubaoTaskPatch, string | Partial<DoubaoVideoTask>]>([
  [{ status: "done" }, { status: "pending" }, "非法任务状态流转：done → pending"],
  [{}, { status: "done", videoUrl: "  " }, NOWHERE],
  [{ status: "done", videoUrl: "https://v.example" }, { videoUrl: null }, NOWHERE],
  [{}, { status: "done", videoUrl: "1.mp4" }, NO_PLACE],
  [
    {},
    { status: "done", videoUrl: "看 www.v.example/1 吧" },
    { videoUrl: "https://www.v.example/1" },
  ],
  [{}, { status: "done", videoUrl: "v.example/1/" }, { videoUrl: "https://v.example/1/" }],
  [{}, { status: "done", videoUrl: '"D:\\1.mp4"' }, { videoUrl: "D:\\1.mp4" }],
  [{}, { status: "done", localPath: "片段" }, { status: "done", localPath: "片段" }],
  [{}, { id: "other", status: "running" }, { id: "dvt-1", status: "running" }],
])("%o with %o", (fields, patch, outcome) => {
  const apply = () => applyTaskPatch(task(fields), patch);
  if (typeof outcome === "string") expect(apply).toThrow(outcome);
  else expect(apply()).toMatchObject(outcome);
});
