import { writeFileSync } from "node:fs";
import { text } from "node:stream/consumers";
import { expect, onTestFinished, test } from "vitest";
import { CAPCUT_DRAFT_SERVICE } from "../../../shared/brand.ts";
import { payloadWasKept } from "../../../shared/capcutPayload.ts";
import { newChapter } from "../../../shared/newChapter.ts";
import type { Project, Shot } from "../../../shared/types/project.ts";
import { startLocalServer } from "../../selfcheck/localServer.ts";
import { startTestCore } from "../../testing/testCore.ts";
import { buildPayload } from "./payload.ts";

const KEY = "sk-0123456789";

/** A core with one work, and a draft service that answers each address in its own way. */
async function startStudio(answers: Record<string, { status?: number; body?: string }>) {
  const requests: { url?: string; key?: string; body: unknown }[] = [];
  const service = await startLocalServer(async (request, response) => {
    const { url = "", headers } = request;
    requests.push({ url, key: headers.authorization, body: JSON.parse(await text(request)) });
    const { status = 200, body = "{}" } = answers[url] ?? { status: 404 };
    response.writeHead(status).end(body);
  });
  onTestFinished(service.close);
  const core = await startTestCore();
  const capcutBaseUrl = `${service.origin}/`;
  await core.invoke("settings.set", { capcutBaseUrl, capcutApiKey: KEY });
  const { id } = await core.invoke("projects.create", {
    kind: "short_drama",
    title: "逆袭",
    premise: "",
    target: {},
  });
  const create = (name?: string) => core.invoke("capcut.create", { projectId: id, name });
  return { core, requests, create, id };
}

test("shots become texts, and a chapter without shots its beginning", () => {
  const shots = [
    { dialogue: "走", visualPrompt: "雨夜", durationSec: 0 },
    { dialogue: "走", visualPrompt: "", actionSummary: "转身" },
    { actionSummary: "转身" },
    {},
  ] as Partial<Shot>[];
  const chapter = newChapter({ id: "", title: "", order: 1 });
  const project = (...chapters: object[]) =>
    ({ id: "p", title: "逆袭", kind: "novel", volumes: [{ chapters }] }) as unknown as Project;
  const work = project(
    { ...chapter, shots, content: "没有用上" },
    { ...chapter, content: "字".repeat(600) },
    chapter,
  );
  expect(buildPayload(work, " ")).toEqual({
    name: "逆袭",
    texts: [
      { text: "走\n雨夜", durationSec: 0 },
      { text: "走", durationSec: 4 },
      { text: "转身", durationSec: 4 },
      { text: "", durationSec: 4 },
      { text: "字".repeat(500), durationSec: 5 },
    ],
    meta: { projectId: "p", projectTitle: "逆袭", kind: "novel" },
  });
  const long = project({ ...chapter, shots: Array.from({ length: 70 }, () => shots[0]) });
  expect(buildPayload(long).texts).toHaveLength(60);
});

test("the second address is tried when the first refuses, and the draft's page opens", async () => {
  const body = JSON.stringify({ url: 5, draftUrl: `HTTPS://d.example/?key=${KEY}` });
  const { core, requests, create } = await startStudio({ "/v1/draft/create": { body } });
  const draft = await create(" 第一集 ");
  expect(draft).toMatchObject({ name: "第一集", status: "exported" });
  expect(requests.map(({ url, key }) => [url, key])).toEqual([
    ["/api/draft/create", `Bearer ${KEY}`],
    ["/v1/draft/create", `Bearer ${KEY}`],
  ]);
  expect(requests[1]?.body).toMatchObject({ name: "第一集", meta: { projectTitle: "逆袭" } });
  expect(JSON.stringify(core.readJson("data", "capcut-drafts.json"))).not.toContain(KEY);
  await core.invoke("capcut.open", draft.id);
  await core.invoke("capcut.open", "missing");
  expect(core.platform.openedAddresses).toEqual([
    "HTTPS://d.example/?key=***",
    `${CAPCUT_DRAFT_SERVICE}/docs`,
  ]);
  expect(await core.invoke("capcut.remove", draft.id)).toEqual([]);
});

test("a failure says whether the payload was kept", async () => {
  const { core, create } = await startStudio({
    "/api/draft/create": { body: "null" },
    "/v1/draft/create": { status: 500, body: KEY },
  });
  const failed = await create();
  expect(failed).toMatchObject({
    status: "error",
    error: "HTTP 500（已保存草稿 JSON，可按剪映小助手技能手动执行）",
  });
  expect(payloadWasKept(failed)).toBe(true);
  expect(core.readJson("data", "capcut-payloads", `${failed.id}.json`)).toMatchObject({
    name: "逆袭",
  });
  await expect(core.invoke("capcut.create", { projectId: "missing" })).rejects.toThrow(
    "作品不存在",
  );
  expect(await core.invoke("capcut.list")).toEqual([failed]);
});

test("a payload that can't be written isn't called kept", async () => {
  const { core, create } = await startStudio({});
  writeFileSync(core.path("data", "capcut-payloads"), "no folder");
  const failed = await create();
  expect(failed.error).toBe("HTTP 404（草稿 JSON 也没有存上）");
  expect(payloadWasKept(failed)).toBe(false);
});
