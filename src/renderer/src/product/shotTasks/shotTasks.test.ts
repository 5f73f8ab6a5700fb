import { expect, test, vi } from "vitest";
import type { DoubaoVideoTask } from "../../../../shared/types/doubao.ts";
import { calls, script } from "../../api/scriptedApi.ts";
import { useVideoTasks } from "../../stores/doubao/videoTasks.ts";
import { useUi } from "../../stores/ui/ui.ts";
import { composeShotPrompt } from "../shotPrompt.ts";
import { newShotTasks } from "./shotTasks.ts";
import { shotOfTask, taskOfShot, tasksOf } from "./taskFacts.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));
const copyText = vi.hoisted(() => vi.fn<(text: string) => Promise<boolean>>());
vi.mock("../../browser/clipboard.ts", () => ({ copyText }));

const task = (id: string, nodeId?: string, more: Partial<DoubaoVideoTask> = {}) =>
  ({
    id,
    nodeId,
    prompt: "灯亮",
    createdAt: "2026",
    status: "pending",
    ...more,
  }) as DoubaoVideoTask;
const unnamed = { productName: "", begunAt: "2026" };
const texts = { handedOver: "已复制并打开", made: "已生成", notCopied: "复制失败" };
const shot = { index: 2, prompt: "灯亮" };
const toasts = () => useUi.getState().toasts.map(({ text }) => text);

test.each([
  { copies: true, opens: true, toast: texts.handedOver, uncopied: null },
  { copies: false, opens: true, toast: texts.notCopied, uncopied: shot },
  { copies: false, opens: false, toast: "浏览器没有打开", uncopied: shot },
])("a prompt handed over: copied $copies, page opened $opens", async (given) => {
  useUi.setState({ toasts: [] });
  copyText.mockResolvedValue(given.copies);
  script({
    "doubao.generate": () => task("new", "promo-2"),
    "doubao.tasks": () => [task("new", "promo-2")],
    "doubao.openWeb": () => {
      if (!given.opens) throw new Error("浏览器没有打开");
    },
  });
  const { state, generate } = newShotTasks("promo-", texts);
  useVideoTasks.setState({ tasks: [task("old", "promo-2")] });
  await generate(shot, "9:16");
  expect(calls[0]).toEqual([
    "doubao.generate",
    { prompt: "灯亮", ratio: "9:16", durationSec: 5, nodeId: "promo-2" },
  ]);
  expect(toasts()).toEqual([given.toast]);
  expect(state.getState()).toMatchObject({ uncopied: given.uncopied, busyShot: null });
  expect(taskOfShot(useVideoTasks.getState().tasks, "promo-", 2, unnamed)?.id).toBe("new");
});

test("a task belongs to the wizard that its reference names", () => {
  const tasks = [task("a"), task("b", "selling-3"), task("c", "promo-3b"), task("d", "promo-3")];
  expect(tasksOf(tasks, "promo-").map(({ id }) => id)).toEqual(["c", "d"]);
  expect(tasks.map((one) => shotOfTask(one, "promo-"))).toEqual(["", "", "", "3"]);
});

test.each([
  { product: "台灯", made: "台灯", createdAt: "2025", isOwn: true },
  { product: "台灯", made: "旧灯", createdAt: "2026", isOwn: false },
  { product: "台灯", made: "", createdAt: "2026", isOwn: false },
  { product: "", made: "", createdAt: "2026", isOwn: true },
  { product: "", made: "", createdAt: "2025", isOwn: false },
])("a video of $createdAt for '$made' beside '$product': $isOwn", (given) => {
  const prompt = composeShotPrompt({ ratio: "16:9", durationSec: 3, productName: given.made });
  const tasks = [task("a", "promo-3", { prompt, createdAt: given.createdAt })];
  const found = taskOfShot(tasks, "promo-", 3, { ...unnamed, productName: given.product });
  expect(found !== undefined).toBe(given.isOwn);
});

test("a shot goes out with the newest video that shows it", () => {
  const made = (id: string, visual: string, videoUrl?: string) =>
    task(id, "promo-1", { videoUrl, prompt: promptOf({ index: 1, visual }) });
  const promptOf = ({ visual }: { index: number; visual: string }) =>
    composeShotPrompt({ visual, ratio: "16:9", durationSec: 3 });
  const tasks = [made("d", "灯亮"), made("c", "灯灭", "3.mp4"), made("b", "灯亮", "2.mp4")];
  useVideoTasks.setState({ tasks: [...tasks, made("a", "灯亮", "1.mp4")] });
  const shots = [1, 2].map((index) => ({ index, visual: "灯亮" }));
  const { withVideos } = newShotTasks("promo-", texts);
  expect(withVideos(shots, promptOf, unnamed)).toEqual([
    { index: 1, visual: "灯亮", video: "2.mp4" },
    { index: 2, visual: "灯亮" },
  ]);
});
