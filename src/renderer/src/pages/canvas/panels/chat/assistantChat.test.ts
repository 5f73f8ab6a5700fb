import { beforeEach, expect, test, vi } from "vitest";
import { summarizeCanvas } from "../../../../../../main/agent/canvas/summaries.ts";
import type { CanvasChatRequest, CanvasOp } from "../../../../../../shared/types/canvas.ts";
import { calls, later, script } from "../../../../api/scriptedApi.ts";
import { visibleEdgesOf } from "../../../../canvas/links.ts";
import { sampleProject } from "../../../../canvas/sampleProject.ts";
import { useCanvas } from "../../../../canvas/useCanvas.ts";
import { useUi } from "../../../../stores/ui/ui.ts";
import { assistantChat, chatAbout, leaveChat } from "./assistantChat.ts";

vi.mock("../../../../api/bridge.ts", () => import("../../../../api/scriptedApi.ts"));

const canvas = useCanvas.getState;
const freeTitles = () => canvas().nodes.flatMap(({ data }) => data?.title ?? []);
const create = (title: string): CanvasOp => ({ op: "create_node", type: "text", title });
const toasts = () => useUi.getState().toasts.map(({ text }) => text);

/** What the assistant answers, in turn. */
function answers(...replies: (object | Promise<object>)[]): void {
  script({
    "projects.get": (id) => ({ ...sampleProject(), id }),
    "projects.update": () => null,
    "canvas.chat": () => replies.shift() as never,
  });
}

const lastRequest = () => calls.findLast(([name]) => name === "canvas.chat")?.[1];

beforeEach(async () => {
  answers();
  useUi.setState({ toasts: [] });
  canvas().reset();
  await canvas().load("p");
});

test("an answer changes the canvas, and only the newest one can be taken back", async () => {
  const chat = assistantChat("p");
  const said = () => chat.getState().turns;
  answers(
    { reply: " ", ops: [create("一"), create("二")] },
    { reply: "好", ops: [create("三")] },
    { reply: "", ops: [{ op: "delete_node", nodeId: "nowhere" }] },
  );
  const focused = vi.fn();
  await chat.getState().send(" 两个节点 ", focused);
  expect(said()).toMatchObject([
    { role: "user", content: "两个节点" },
    { content: "已按指令更新画布。", opCount: 2, opLabels: ["新建 2 个文本节点"] },
  ]);
  expect(focused).toHaveBeenCalledExactlyOnceWith(canvas().nodes.at(-1)?.id);

  await chat.getState().send("再来一个");
  expect(said().map(({ undo }) => Boolean(undo))).toEqual([false, false, false, true]);
  chat.getState().undo(said()[1]?.id ?? "");
  expect(freeTitles()).toEqual(["一", "二", "三"]);
  chat.getState().undo(said()[3]?.id ?? "");
  expect(freeTitles()).toEqual(["一", "二"]);
  expect(said()[3]).toMatchObject({ undone: true, undo: null });
  expect(toasts()).toEqual(["这一轮操作已无法撤销（可能已被新的操作覆盖）", "已撤销本轮画布操作"]);

  await chat.getState().send("删掉它");
  expect(said().at(-1)).toMatchObject({ content: "收到。", opCount: 0, undo: null });
  expect(said().at(-1)?.warnings).toHaveLength(1);
});

test.each([
  ["another project is opened", () => canvas().load("q")],
  [
    "another project was open meanwhile",
    () =>
      canvas()
        .load("q")
        .then(() => canvas().load("p")),
  ],
  ["the request is cancelled", (cancel: () => void) => cancel()],
])("an answer changes nothing once %s", async (_, happen) => {
  const chat = assistantChat("p");
  const answer = later<object>();
  answers(answer.promise);
  const sent = chat.getState().send("新建");
  await happen(chat.getState().cancel);
  expect(chat.getState()).toMatchObject({ request: null, cancelled: true });
  answer.give({ reply: "建好了", ops: [create("迟到")] });
  await sent;
  expect(freeTitles()).toEqual([]);
  expect(chat.getState().turns).toHaveLength(1);
});

test("the conversation outlives its panel; an answer that nobody would see changes nothing", async () => {
  const late = later<object>();
  answers({ reply: "好", ops: [create("一")] }, late.promise);
  await chatAbout("p").getState().send("新建");
  // The panel was closed and opened again.
  chatAbout("p")
    .getState()
    .undo(chatAbout("p").getState().turns[1]?.id ?? "");
  expect(freeTitles()).toEqual([]);

  const sent = chatAbout("p").getState().send("再来");
  leaveChat("p");
  late.give({ reply: "建好了", ops: [create("迟到")] });
  await sent;
  expect(freeTitles()).toEqual([]);
  expect(chatAbout("p").getState().cancelled).toBe(true);
});

test("failures are told but not remembered; blanks and an unloaded canvas send nothing", async () => {
  const chat = assistantChat("p");
  answers(Promise.reject(new Error("断线")), ...Array(5).fill({ reply: "嗯", ops: [] }));
  await chat.getState().send("0");
  expect(chat.getState().turns.at(-1)).toMatchObject({
    content: "画布助手调用失败：断线",
    error: true,
  });
  for (const text of ["1", "2", "3", "4"]) await chat.getState().send(text);
  await chat.getState().send("5");
  const { history } = lastRequest() as CanvasChatRequest;
  expect(history?.map(({ content }) => content).join(" ")).toBe("1 嗯 2 嗯 3 嗯 4 嗯");
  expect(lastRequest()).not.toHaveProperty("model");

  const asked = calls.length;
  await chat.getState().send(" \n ");
  void canvas().load("q");
  chat.getState().setInput("还在");
  await chat.getState().send("还在");
  expect(calls.slice(asked).map(([name]) => name)).not.toContain("canvas.chat");
  expect(chat.getState().input).toBe("还在");
  expect(toasts()).toEqual(["画布尚未加载完成，请稍后再试"]);
});

test("the assistant is told the same of the canvas as if it got all of it", async () => {
  const picture = canvas().createNode("image") ?? "";
  const data = { url: `data:image/png;base64,${"A".repeat(9000)}`, model: "m", content: "夜" };
  canvas().updateNodeData(picture, { ...data, status: "done" });
  answers({ reply: "", ops: [] });
  await assistantChat("p").getState().send("看看");
  const { canvas: sent } = lastRequest() as CanvasChatRequest;
  const whole = { nodes: [...canvas().nodes], edges: visibleEdgesOf(canvas()) };
  expect(summarizeCanvas(sent)).toBe(summarizeCanvas(whole));
  expect(JSON.stringify(sent).length).toBeLessThan(JSON.stringify(whole).length / 5);
});
