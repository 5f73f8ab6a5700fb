/*
 * Drives the canvas store through its own actions, while its calls for projects are scripted to
 * reach a test core that stores them. A test stores the sample project, loads it, edits the
 * canvas, and then looks at the store's state or at what the core has stored. Edits are saved
 * after a delay, so a test calls `persistNow`, loads again or moves a fake clock before it relies
 * on what is stored. The canvas and the toasts live in stores shared by the whole module, which is
 * why they are emptied after each test, before the core quits.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { MockReply } from "../../../main/selfcheck/mockLlm.ts";
import { startMockLlm } from "../../../main/selfcheck/mockLlm.ts";
import { startTestCore, type TestCore } from "../../../main/testing/testCore.ts";
import type { Chapter, Project, ProjectKind, Scene } from "../../../shared/types/project.ts";
import { withLists, withListsBack } from "../../../shared/work/keptLists.ts";
import { script } from "../api/scriptedApi.ts";
import { useUi } from "../stores/ui/ui.ts";
import { visibleEdgesOf } from "./links.ts";
import { sampleProject, sceneOf } from "./sampleProject.ts";
import { useCanvas } from "./useCanvas.ts";

// Vitest lifts this call above the imports, so the store gets the scripted bridge although its
// import stands earlier. The factory loads the module from which `script` comes, and so `script`
// decides what the store's calls do.
vi.mock("../api/bridge.ts", () => import("../api/scriptedApi.ts"));

/**
 * Each `canvas()` reads the state of that moment. A state held in a variable, as `before` is
 * below, doesn't change with later actions, since the store replaces its state with a new object.
 */
const canvas = useCanvas.getState;
const nodeOf = (id: string) => canvas().nodes.find((node) => node.id === id);
/**
 * An edge's id is made of its two ends, `e-<from>__<to>`; a link drawn by hand gets one of the
 * same form.
 */
const LINK = "e-n-chapter-first__n-scene-s1";
const WEAK_LINK = "e-n-character-ling__n-shot-a";
let core: TestCore;

/** The page's calls reach a core on the disk, full or not; texts cross as they do in the window. */
function connect({ isFull = false } = {}): void {
  // A round trip through JSON drops fields that are undefined and leaves no object shared between
  // store and core. A bare undefined would make `JSON.parse` throw, so a project that isn't there
  // has to be answered with null.
  const cross = <T>(value: T): T => JSON.parse(JSON.stringify(value));
  script({
    "projects.get": async (id) => cross(await core.invoke("projects.get", id)),
    "projects.update": async (id, patch, options) => {
      // Only writing fails on a full disk; reading goes on. The message thrown here is the one
      // that later stands in `saveFailure` and in the toast.
      if (isFull) throw new Error("磁盘已满");
      return cross(await core.invoke("projects.update", id, cross(patch), options));
    },
  });
}

async function store(kind: ProjectKind = "short_drama"): Promise<string> {
  // The core gives each project an id of its own, so the sample's is left out. Two calls make two
  // projects with the same content.
  const { id: _, ...fields } = sampleProject(kind);
  const { id } = await core.invoke("projects.create", { kind, title: "", premise: "", target: {} });
  await core.invoke("projects.update", id, fields);
  return id;
}

/**
 * The tests splice scenes into what they get here; on a clone that can't reach anything the core
 * still holds.
 */
const stored = async (id: string) =>
  structuredClone((await core.invoke("projects.get", id)) as Project);

beforeEach(async () => {
  core = await startTestCore();
  connect();
});
afterEach(async () => {
  // Resetting sends off a save that still waits, so it has to come before the core quits.
  canvas().reset();
  useUi.setState({ toasts: [] });
  await core.quit();
});

test.each<ProjectKind>(["novel", "short_drama", "comic_drama"])(
  "what is placed, linked and hidden on the canvas of a %s is there again",
  async (kind) => {
    const id = await store(kind);
    await canvas().load(id);
    expect(canvas()).toMatchObject({ needsFit: true, loading: false, error: null });

    const note = canvas().createNode("text", { x: -400, y: 0 }) ?? "";
    canvas().updateNodeData(note, { content: "雨是在后半夜停的" });
    canvas().updateNodePosition("n-shot-a", 2000.5, 7);
    canvas().toggleCollapsed("n-shot-b");
    // The blank label gives way to 引用, as the check after the reload shows. The same pair a second
    // time is refused.
    expect(canvas().addEdge(note, "n-shot-a", " ")).toBe(true);
    expect(canvas().addEdge(note, "n-shot-a")).toBe(false);
    // Deleting the same edge twice succeeds both times, yet `hiddenEdges` has it only once below.
    expect([LINK, LINK, WEAK_LINK].map(canvas().deleteEdge)).toEqual([true, true, true]);
    // No `y` is given, so it stays 0, and a zoom of 5 is cut to 2.5.
    canvas().setViewport({ x: 120, zoom: 5 });
    const before = canvas();
    await canvas().persistNow();

    await canvas().load(id);
    const { nodes, views, extraEdges, hiddenEdges, viewport, needsFit } = canvas();
    // Loading fills in `collapsed: false` where a node had no such field; one that has it keeps
    // its own value.
    expect(nodes).toEqual(before.nodes.map((node) => ({ collapsed: false, ...node })));
    expect(views).toEqual(before.views);
    expect(extraEdges).toEqual([
      { id: `e-${note}__n-shot-a`, from: note, to: "n-shot-a", label: "引用" },
    ]);
    expect([hiddenEdges, viewport, needsFit]).toEqual([
      [LINK, WEAK_LINK],
      { x: 120, y: 0, zoom: 2.5 },
      false,
    ]);

    // Drawing an edge that the tree has already only takes it off the hidden ones; no second link
    // is made for it.
    expect(canvas().addEdge("n-chapter-first", "n-scene-s1")).toBe(true);
    expect(canvas().hiddenEdges).toEqual([WEAK_LINK]);
    expect(canvas().extraEdges).toHaveLength(1);
  },
);

test("a project that changed behind the canvas keeps the creator's part of it", async () => {
  const id = await store();
  await canvas().load(id);
  const note = canvas().createNode("text") ?? "";
  canvas().addEdge(note, "n-scene-s1");
  canvas().updateNodePosition("n-scene-s2", 5, 6);
  await canvas().persistNow();

  const project = await stored(id);
  const [volume] = project.volumes;
  const episode = volume?.chapters[1];
  // The second scene of the second episode gives way to a new one. This is written to the core
  // directly, so the open canvas learns of it only with the next load.
  episode?.scenes.splice(1, 1, sceneOf("anew"));
  await core.invoke("projects.update", id, { volumes: project.volumes, characters: [] });
  await canvas().load(id);
  expect(nodeOf("n-character-ling")).toBeUndefined();
  // Without characters the episodes stand 20 pixels further left, and with them what is beside them.
  expect(nodeOf("n-scene-s2")).toMatchObject({ x: -15, y: 6 });
  expect(nodeOf("n-scene-anew")).toMatchObject({ x: 668 });
  // The old scene's own edges aren't links that somebody drew.
  expect(canvas().extraEdges.map(({ from }) => from)).toEqual([note]);
  // Loading sets `savedAt` to null, so a value here means a save since then. No edit was made: the
  // load itself plans one after 500 ms when the stored canvas is outdated.
  await vi.waitFor(() => expect(canvas().savedAt).not.toBeNull());
  const saved = (await stored(id)).canvas?.nodes.map((node) => node.id);
  expect(saved).toEqual(canvas().nodes.map((node) => node.id));
});

test("links go on when an episode is split again, and back with its old scenes", async () => {
  const id = await store();
  // Writes the second episode to the core and hands the result to the canvas. Before the first
  // load no project is open, and `projectStored` does nothing. If `changed` answers null, the
  // episode stays as it is.
  const change = async (changed: (episode: Chapter) => Partial<Chapter> | null) => {
    const { volumes } = await stored(id);
    const [, episode] = volumes[0]?.chapters ?? [];
    if (episode) Object.assign(episode, changed(episode));
    await core.invoke("projects.update", id, { volumes });
    canvas().projectStored(await stored(id));
  };
  const split = (made: Scene[]) =>
    change((episode) => withLists(episode, { scenes: made, shots: [] }));
  const linked = () => canvas().extraEdges.map(({ to }) => to.replace("n-scene-", ""));
  const location = "灯塔";
  const first = sceneOf("a", { title: "重逢", location });
  const scenes = [first, sceneOf("b", { location }), sceneOf("c", { title: "番外" })];
  await change(() => ({ scenes, shots: [] }));
  await canvas().load(id);
  const note = canvas().createNode("text") ?? "";
  canvas().updateNodeData(note, { content: "钩子" });
  for (const scene of ["a", "b", "c"]) canvas().addEdge(note, `n-scene-${scene}`);

  // Scene 3 is `a` under another id, and 2 stands where `b` stood. So the link to `a` goes on to
  // 3, the one to `b` to 2, and the one to `c` keeps its old end.
  const anew = [sceneOf("1", { location }), sceneOf("2", { location }), { ...first, id: "3" }];
  await split(anew);
  expect(linked()).toEqual(["3", "2", "c"]);

  // A card that was deleted meanwhile comes back with its links where they belong.
  canvas().deleteNode(note);
  await canvas().persistNow();
  await change((episode) => withListsBack(episode, episode.keptLists?.[0]?.id ?? ""));
  await canvas().load(id);
  // The note was deleted while its links led to 3, 2 and `c`, and the old scenes came back only
  // afterwards. Taking it back has to lead the links to the old ids again.
  canvas().takeKept(canvas().kept[0]?.id ?? "");
  expect(linked()).toEqual(["a", "b", "c"]);

  // Once the old scenes are given up, nothing tells any more which they were.
  await split(anew);
  await change(() => ({ keptLists: [] }));
  await canvas().persistNow();
  await canvas().load(id);
  expect(linked()).toEqual(["3", "2", "c"]);
});

test("what a run has made comes onto the open canvas, and all that was being done there stays", async () => {
  const id = await store();
  await canvas().load(id);
  const { created } = canvas().applyOps([{ op: "create_node", type: "text", title: "点子" }]);
  canvas().select("n-scene-s2");
  canvas().setFilter("scene", false);
  const project = await stored(id);
  project.volumes[0]?.chapters[1]?.scenes.push(sceneOf("s3", { order: 3 }));
  canvas().projectStored(project);
  expect(nodeOf("n-scene-s3")).toBeDefined();
  // The scene that arrived has switched its hidden type on again, while the selection stayed.
  expect(canvas()).toMatchObject({ selectedId: "n-scene-s2", filters: { scene: true } });
  // Only what the turn made goes. The scene came after the turn, is in neither of its two moments,
  // and therefore stays.
  expect(canvas().undoLastOp()).toBe(true);
  expect([nodeOf(created[0] ?? ""), nodeOf("n-scene-s3")]).toEqual([undefined, expect.anything()]);
  await canvas().persistNow();
  expect((await stored(id)).canvas?.nodes.some((node) => node.id === "n-scene-s3")).toBe(true);
});

test("an edit that waits for its save survives the next load", async () => {
  const [first, second] = [await store(), await store()];
  await canvas().load(first);
  const note = canvas().createNode("text") ?? "";
  // Nothing was saved explicitly: loading sends the waiting save before it asks for a project, so
  // the first one has the note when it is read again.
  await canvas().load(second);
  await canvas().load(first);
  expect(nodeOf(note)).toBeDefined();
  canvas().updateNodeData(note, { title: "夜" });
  await canvas().load(first);
  expect(nodeOf(note)?.data?.title).toBe("夜");
  const step = canvas().deleteNode(note);
  await canvas().load(second);
  // What was done in one work isn't taken back in another.
  expect(step && canvas().takeBack(first, step)).toBe(false);
  canvas().reset();
  expect((await stored(first)).canvas?.nodes.some(({ id }) => id === note)).toBe(false);
});

test("a node waits in the queue for a moment, and never for whoever opens the canvas again", async () => {
  const [first, second] = [await store(), await store()];
  const status = (id: string) => nodeOf(id)?.data?.status;
  await canvas().load(first);
  const picture = canvas().createNode("image") ?? "";
  canvas().queueNode(picture, { params: { count: 2 } });
  expect(status(picture)).toBe("queued");
  await canvas().load(second);
  await canvas().load(first);
  // A save writes the node as no longer waiting, but keeps the settings it was queued with.
  expect(nodeOf(picture)?.data).toMatchObject({ status: "idle", params: { count: 2 } });

  // The loads above ran on real time; from here the clock is moved by hand. The wait ends at
  // exactly 2600 ms: 2599 are not enough, one more is.
  vi.useFakeTimers();
  canvas().queueNode(picture);
  await vi.advanceTimersByTimeAsync(2599);
  expect(status(picture)).toBe("queued");
  await vi.advanceTimersByTimeAsync(1);
  expect(status(picture)).toBe("idle");

  canvas().queueNode(picture);
  // The card is gone when its wait ends, so the timer finds nothing to change. It still comes back
  // idle, because a step keeps its cards out of the queue.
  canvas().applyOps([{ op: "delete_node", nodeId: picture }]);
  await vi.advanceTimersByTimeAsync(2600);
  vi.useRealTimers();
  canvas().undoLastOp();
  expect(status(picture)).toBe("idle");
});

test("while a canvas can't be loaded, nothing of it is changed or saved", async () => {
  const id = await store();
  await canvas().load(id);
  const note = canvas().createNode("text") ?? "";
  await canvas().persistNow();
  script({ "projects.get": () => Promise.reject(new Error("磁盘没有回应")) });
  await canvas().load(id);
  expect(canvas()).toMatchObject({ error: "磁盘没有回应", loading: false, nodes: [] });
  connect();
  // The core answers again, but the canvas still has its error and counts as not loaded. If it
  // could be saved in this state, its empty list of nodes would replace the stored one, and the
  // note would be missing below.
  expect(canvas().createNode("text")).toBeNull();
  await canvas().persistNow();
  await canvas().load(id);
  expect(nodeOf(note)).toBeDefined();

  await canvas().load("gone");
  expect(canvas()).toMatchObject({ error: "作品不存在或已删除", project: null });
});

test("a save that fails is told once, isn't called saved, and loses nothing", async () => {
  const id = await store();
  await canvas().load(id);
  await canvas().persistNow();
  expect(canvas().savedAt).not.toBeNull();
  connect({ isFull: true });
  vi.useFakeTimers();
  const note = canvas().createNode("text") ?? "";
  // The new node's save is due after 200 ms and fails. The title's is due 300 ms later and fails
  // too, yet there is only one toast.
  await vi.advanceTimersByTimeAsync(200);
  canvas().updateNodeData(note, { title: "夜" });
  await vi.advanceTimersByTimeAsync(300);
  vi.useRealTimers();
  expect(canvas()).toMatchObject({ saving: false, savedAt: null, saveFailure: "磁盘已满" });
  expect(useUi.getState().toasts.map(({ text }) => text)).toEqual(["画布没有保存：磁盘已满"]);
  // Read again while it still can't be stored.
  await canvas().load(id);
  // The core still has the project without the note; the state that couldn't be saved takes
  // precedence over the stored canvas.
  expect(nodeOf(note)?.data?.title).toBe("夜");

  connect();
  await canvas().load(id);
  expect(nodeOf(note)?.data?.title).toBe("夜");
  await canvas().persistNow();
  expect(canvas()).toMatchObject({ savedAt: expect.any(Number), saveFailure: null });
});

test("a node made by hand stands where it was made, however far down", async () => {
  await canvas().load(await store());
  const id = canvas().createNode("text", { x: 700.4, y: 60_000 }) ?? "";
  expect(nodeOf(id)).toMatchObject({ x: 700, y: 60_000, data: { title: "新建文本" } });
  const next = canvas().createNode("text") ?? "";
  expect(nodeOf(next)?.data?.title).toBe("新建文本 2");
});

test("of cards and links only one is selected: the Delete key takes no other along", async () => {
  await canvas().load(await store());
  const choices = [
    () => canvas().select("n-shot-a"),
    () => canvas().focusNode("n-shot-a", { width: 900, height: 600 }),
    () => canvas().createNode("text"),
    () => canvas().applyOps([{ op: "create_node", type: "text", title: "" }]),
  ];
  for (const choose of choices) {
    // Selecting an edge clears the selected card, so each way of choosing a card starts from a
    // selected edge and has to clear that in turn.
    canvas().selectEdge(LINK);
    expect(canvas()).toMatchObject({ selectedId: null, selectedEdgeId: LINK });
    choose();
    expect(canvas()).toMatchObject({ selectedId: expect.anything(), selectedEdgeId: null });
  }
});

test("an answer of the assistant is one turn, which can be taken back once", async () => {
  const id = await store();
  // The link names its start by the title that the first call gives, so the calls depend on their
  // order. The last one names a node that doesn't exist: it yields a warning and isn't counted,
  // which leaves 3 applied.
  const calls = [
    { name: "create_node", args: { type: "script", title: "开场" } },
    { name: "add_edge", args: { from: "开场", to: "n-shot-a" } },
    { name: "update_node", args: { nodeId: "n-shot-a", collapsed: true } },
    { name: "delete_node", args: { nodeId: "ghost" } },
  ];
  const model = await startMockLlm({ reply: (): MockReply => ({ calls }) });
  const channel = { id: "m", label: "", baseUrl: model.baseUrl, apiKey: "k", models: ["m"] };
  await core.invoke("settings.set", {
    providers: [{ ...channel, enabled: true, isCustom: true }],
    activeProviderId: "m",
  });
  await canvas().load(id);
  const { nodes, viewport } = canvas();
  const request = { nodes: [...nodes], edges: visibleEdgesOf(canvas()), viewport };
  const { ops } = await core.invoke("canvas.chat", {
    projectId: id,
    message: "写开场",
    canvas: request,
  });
  await model.close();

  const feedback = canvas().applyOps(ops);
  expect(feedback).toMatchObject({
    labels: ["新建 1 个脚本节点", "更新 1 个节点", "新增 1 条连线"],
    warnings: ["删除失败：找不到节点 ghost"],
    applied: 3,
    count: 3,
  });
  expect(canvas().selectedId).toBe(feedback.created[0]);
  expect(canvas().views.find((view) => view.id === "n-shot-a")?.collapsed).toBe(true);
  // The script node is still as the turn made it, so undoing loses no writing. Once its content is
  // typed in, the same question is answered with true.
  expect(canvas().undoTakesWriting()).toBe(false);
  canvas().updateNodeData(feedback.created[0] ?? "", { content: "自己写的" });
  expect(canvas().undoTakesWriting()).toBe(true);

  // A turn without effect leaves the one before it to be taken back.
  expect(canvas().applyOps([{ op: "delete_node", nodeId: "ghost" }]).applied).toBe(0);
  // The first call takes back the turn with the three changes and clears `undo`, so the second
  // finds nothing.
  expect([canvas().undoLastOp(), canvas().undoLastOp()]).toEqual([true, false]);
  expect(canvas()).toMatchObject({ nodes, extraEdges: [], hiddenEdges: [] });
  expect(canvas().views.some(({ collapsed }) => collapsed)).toBe(false);
});
