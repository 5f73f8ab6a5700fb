import { writeFileSync } from "node:fs";
import { text } from "node:stream/consumers";
import { expect, onTestFinished, test } from "vitest";
import { CAPCUT_DRAFT_SERVICE } from "../../../shared/brand.ts";
import { MAY_BE_MADE, payloadWasSaved } from "../../../shared/capcutFailure.ts";
import type { CapcutChoice } from "../../../shared/types/capcut.ts";
import type { Project, Shot, Volume } from "../../../shared/types/project.ts";
import { newChapter } from "../../../shared/work/newChapter.ts";
import { startLocalServer } from "../../selfcheck/localServer.ts";
import { shortenLimits } from "../../testing/shortLimits.ts";
import { startTestCore } from "../../testing/testCore.ts";
import { buildPayload, type CapcutPayload } from "./payload.ts";

const KEY = "sk-0123456789";

interface ServiceReply {
  status?: number;
  body?: string;
  /** The connection breaks, or nobody ever answers. */
  instead?: "breaks" | "silence";
}

/** A core with one work, and a draft service that answers each address in its own way. */
async function startStudio(answers: Record<string, ServiceReply>) {
  const requests: { url?: string; key?: string; body: CapcutPayload }[] = [];
  const service = await startLocalServer(async (request, response) => {
    const { url = "", headers } = request;
    requests.push({ url, key: headers.authorization, body: JSON.parse(await text(request)) });
    const { status = 200, body = "{}", instead } = answers[url] ?? { status: 404 };
    if (instead === "breaks") response.destroy();
    else if (!instead) response.writeHead(status).end(body);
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
  const create = (name?: string, choice?: CapcutChoice) =>
    core.invoke("capcut.create", { ...choice, projectId: id, name });
  return { core, requests, create, id };
}

test("shots become texts, and a chapter without shots its beginning", () => {
  const shots = [
    { dialogue: "走", visualPrompt: "雨夜\n【参数】视频模型未选 · 16:9 · 10s", durationSec: 0 },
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
});

test("a long work goes into drafts of 60 texts, as a whole or by its chapters", async () => {
  const { core, requests, create, id } = await startStudio({ "/api/draft/create": {} });
  const [volume] = (await core.invoke("projects.get", id))?.volumes ?? [];
  const withShots = (count: number, place: number) => {
    const said = (n: number) => ({ id: `${place}-${n}`, dialogue: `${place}.${n}` }) as Shot;
    const shots = Array.from({ length: count }, (_, n) => said(n + 1));
    return newChapter({ id: `c${place}`, title: "", order: place, shots });
  };
  const chapters = [50, 130, 0].map((count, n) => withShots(count, n + 1));
  await core.invoke("projects.update", id, { volumes: [{ ...volume, chapters } as Volume] });
  const choices: [CapcutChoice, string, string, number][] = [
    [{}, "1.1", "2.10", 60],
    [{ part: 2 }, "2.11", "2.70", 60],
    [{ chapterId: "c2" }, "2.1", "2.60", 60],
    [{ chapterId: "c2", part: 3 }, "2.121", "2.130", 10],
  ];
  for (const [choice, first, last, count] of choices) {
    await create("", choice);
    const { texts = [] } = requests.pop()?.body ?? {};
    expect([texts[0]?.text, texts.at(-1)?.text, texts.length]).toEqual([first, last, count]);
  }
  await expect(create("", { chapterId: "c3" })).rejects.toThrow("没有文案");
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

test("a failure says whether the payload was saved", async () => {
  const { core, create } = await startStudio({
    "/api/draft/create": { body: "null" },
    "/v1/draft/create": { status: 500, body: KEY },
  });
  const failed = await create();
  expect(failed).toMatchObject({
    status: "error",
    error: "HTTP 500（已保存草稿 JSON，可按剪映小助手技能手动执行）",
  });
  expect(payloadWasSaved(failed)).toBe(true);
  expect(core.readJson("data", "capcut-payloads", `${failed.id}.json`)).toMatchObject({
    name: "逆袭",
  });
  await expect(core.invoke("capcut.create", { projectId: "missing" })).rejects.toThrow(
    "作品不存在",
  );
  expect(await core.invoke("capcut.list")).toEqual([failed]);
});

test.each<[ServiceReply, string]>([
  [{ body: `{"success":false,"url":"x","message":"额度用完 ${KEY}"}` }, "额度用完 ***"],
  [{ body: '{"success":false}' }, "草稿服务拒绝了这份草稿"],
  [{ body: '{"error":{"message":"缺少素材"}}' }, "缺少素材"],
  [{ status: 500, body: '{"error":"素材下载失败"}' }, "素材下载失败"],
  [{ status: 504 }, MAY_BE_MADE],
  [{ instead: "breaks" }, MAY_BE_MADE],
  [{ instead: "silence" }, MAY_BE_MADE],
])("after %j nobody asks for a second draft", async (reply, words) => {
  const { core, requests, create } = await startStudio({ "/api/draft/create": reply });
  if (reply.instead === "silence") shortenLimits(200);
  const failed = await create();
  expect(failed.status).toBe("error");
  expect(failed.error?.startsWith(words)).toBe(true);
  expect(payloadWasSaved(failed)).toBe(true);
  expect(requests).toHaveLength(1);
  await core.invoke("capcut.open", failed.id);
  const isUncertain = words === MAY_BE_MADE;
  const { openedAddresses } = core.platform;
  expect(openedAddresses).toEqual([isUncertain ? failed.baseUrl : `${CAPCUT_DRAFT_SERVICE}/docs`]);
});

const NO_SUCH_PATH = { status: 403, body: '{"message":"Forbidden"}' };
const NO_MONEY = { status: 402, body: '{"error":"余额不足"}' };

test.each<[first: ServiceReply, second: ServiceReply, told: string | undefined]>([
  [NO_SUCH_PATH, {}, undefined],
  [{ body: '{"code":500,"msg":"404 NOT_FOUND"}' }, {}, undefined],
  [NO_SUCH_PATH, { status: 404 }, "Forbidden"],
  [NO_MONEY, NO_SUCH_PATH, "余额不足"],
  [{ status: 405 }, NO_MONEY, "余额不足"],
  [NO_SUCH_PATH, { instead: "breaks" }, MAY_BE_MADE],
])("after a refusal with %j the second address is asked: %j", async (first, second, told) => {
  const answers = { "/api/draft/create": first, "/v1/draft/create": second };
  const { requests, create } = await startStudio(answers);
  const { status, error = "" } = await create();
  expect(requests).toHaveLength(2);
  expect([status, error.startsWith(told ?? "")]).toEqual([told ? "error" : "exported", true]);
});

test("a payload that can't be written isn't called saved", async () => {
  const { core, create } = await startStudio({});
  writeFileSync(core.path("data", "capcut-payloads"), "no folder");
  const failed = await create();
  expect(failed.error).toBe("HTTP 404（草稿 JSON 也没有存上）");
  expect(payloadWasSaved(failed)).toBe(false);
});
