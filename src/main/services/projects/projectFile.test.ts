import * as fs from "node:fs";
import { afterEach, expect, test, vi } from "vitest";
import type { ProjectInit } from "../../../shared/types/project.ts";
import { temporaryFor } from "../../base/files.ts";
import { holdFile } from "../../testing/holdFile.ts";
import { newDataRoot, startTestCore, type TestCore } from "../../testing/testCore.ts";

vi.mock("node:fs", { spy: true });
vi.mock("node:fs/promises", { spy: true });

const NOVEL: ProjectInit = { kind: "novel", title: "山海", premise: "", target: {} };

const readsOf = (folder: string) =>
  vi.mocked(fs.readFileSync).mock.calls.filter(([path]) => String(path).startsWith(folder));
const listed = async (core: TestCore) =>
  (await core.invoke("projects.list")).map(({ title }) => title);

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("a work whose file is held is neither missing nor gone from the list", async () => {
  const first = await startTestCore();
  const { id } = await first.invoke("projects.create", NOVEL);
  await first.invoke("projects.list");
  await first.quit();

  const core = await startTestCore(first.path());
  const path = core.path("projects", `${id}.json`);
  const letGo = holdFile(path);
  const held = `${id}.json 正被另一个程序占用`;
  await expect(core.invoke("projects.get", id)).rejects.toThrow(held);
  await expect(core.invoke("projects.update", id, { title: "改" })).rejects.toThrow(held);
  await expect(core.invoke("projects.remove", id)).rejects.toThrow("作品没有删除");

  fs.utimesSync(path, 1, 1);
  expect(await listed(core)).toEqual(["山海"]);
  expect(await core.invoke("projects.unreadable")).toEqual([]);

  const removed = core.invoke("projects.remove", id);
  setTimeout(letGo, 50);
  await removed;
  expect(await listed(core)).toEqual([]);
});

test("files that hold no work are named, by the title that is known of them", async () => {
  const first = await startTestCore();
  const { id } = await first.invoke("projects.create", NOVEL);
  await first.quit();
  const core = await startTestCore(first.path());
  const path = (name: string) => core.path("projects", `${name}.json`);
  fs.writeFileSync(path("half"), '{ "id": "half", "title": "潮\\"信", "volumes": [');
  fs.writeFileSync(path("empty"), "");
  fs.writeFileSync(path("held"), JSON.stringify({ id: "held", title: "江湖" }));
  const letGo = holdFile(path("held"));
  const unreadable = await core.invoke("projects.unreadable");
  const folder = core.path("projects");
  expect(unreadable.sort((a, b) => a.fileName.localeCompare(b.fileName))).toEqual([
    { folder, fileName: "empty.json", title: "", isHeld: false },
    { folder, fileName: "half.json", title: '潮"信', isHeld: false },
    { folder, fileName: "held.json", title: "", isHeld: true },
  ]);

  letGo();
  expect((await listed(core)).sort()).toEqual(["山海", "江湖"].sort());
  fs.writeFileSync(path(id), "{");
  expect(await core.invoke("projects.unreadable")).toContainEqual({
    folder,
    fileName: `${id}.json`,
    title: "山海",
    isHeld: false,
  });
});

test("the first list after a start reads only the works that changed since", async () => {
  const root = newDataRoot();
  let core = await startTestCore(root);
  const works = await Promise.all(
    ["一", "二", "三", "四", "五"].map((title) =>
      core.invoke("projects.create", { ...NOVEL, title }),
    ),
  );
  await core.quit();
  core = await startTestCore(root);
  await core.invoke("projects.list");
  await core.quit();
  const [changed] = works;
  if (!changed) throw new Error("no work");
  fs.writeFileSync(
    core.path("projects", `${changed.id}.json`),
    JSON.stringify({ ...changed, title: "改" }),
  );

  core = await startTestCore(root);
  vi.mocked(fs.readFileSync).mockClear();
  expect((await listed(core)).sort()).toEqual(["二", "三", "四", "五", "改"].sort());
  expect(readsOf(core.path("projects"))).toHaveLength(1);
  await core.quit();

  fs.writeFileSync(core.path("data", "project-list.json"), '{"madeBy":"another","entries":5}');
  expect(await listed(await startTestCore(root))).toHaveLength(5);
});

test("a work is copied once before the first write over what was mended in it", async () => {
  const core = await startTestCore();
  await core.invoke("projects.list");
  const path = core.path("projects", "a.json");
  const text = '{"id":"a","title":"山海","volumes":"none","mine":{"x":1}}';
  fs.writeFileSync(path, text);
  expect(await core.invoke("projects.get", "a")).toMatchObject({ volumes: [], mine: { x: 1 } });
  expect(fs.existsSync(`${path}.original`)).toBe(false);

  const obstacle = temporaryFor(path);
  fs.mkdirSync(obstacle);
  await expect(core.invoke("projects.update", "a", { title: "改" })).rejects.toThrow();
  fs.rmdirSync(obstacle);
  await core.invoke("projects.update", "a", { title: "改" });
  await core.invoke("projects.update", "a", { title: "再改" });
  expect(fs.readFileSync(`${path}.original`, "utf8")).toBe(text);
  expect(fs.readdirSync(core.path("projects"))).toEqual(["a.json", "a.json.original"]);
  expect(core.readJson("projects", "a.json")).toMatchObject({ title: "再改", mine: { x: 1 } });
});

test("a work stays as it was while another computer's file of it is half there", async () => {
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] });
  const core = await startTestCore();
  const { id } = await core.invoke("projects.create", NOVEL);
  const path = core.path("projects", `${id}.json`);
  const whole = fs.readFileSync(path, "utf8");
  const title = async () => (await core.invoke("projects.get", id))?.title;

  fs.writeFileSync(path, whole.slice(0, 200));
  expect(await title()).toBe("山海");
  expect(await listed(core)).toEqual(["山海"]);
  const update = () => core.invoke("projects.update", id, { premise: "一座山" });
  await expect(update()).rejects.toThrow("还没有同步完");
  fs.writeFileSync(path, whole.replace("山海", "潮信"));
  expect(await update()).toMatchObject({ title: "潮信", premise: "一座山" });

  fs.writeFileSync(path, whole.slice(0, 200));
  expect(await title()).toBe("潮信");
  await vi.advanceTimersByTimeAsync(61_000);
  await vi.waitFor(() => expect(core.readJson("projects", `${id}.json`)).toBeTruthy());
  expect(fs.readFileSync(`${path}.damaged`, "utf8")).toBe(whole.slice(0, 200));
  expect(core.readJson("projects", `${id}.json`)).toMatchObject({ premise: "一座山" });
});
