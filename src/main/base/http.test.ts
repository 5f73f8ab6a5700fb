import { setTimeout as pause } from "node:timers/promises";
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { Agent, getGlobalDispatcher, setGlobalDispatcher } from "undici";
import { expect, onTestFinished, test, vi } from "vitest";
import { startLocalServer } from "../selfcheck/localServer.ts";
import { fetchStream, fetchWhole, type HttpRequest, textOf } from "./http.ts";

/** Answers "/slow" with ten pieces at 150 ms from each other, "/silent" with one and no end. */
async function startSlowServer(): Promise<string> {
  const { origin, close } = await startLocalServer(async ({ url }, response) => {
    response.write("一");
    if (url === "/silent") return;
    for (let piece = 0; piece < 9; piece += 1) {
      await pause(150);
      response.write("一");
    }
    response.end();
  });
  onTestFinished(close);
  return origin;
}

test("a stream may take long but not fall silent, garbage collection or not", async () => {
  setFlagsFromString("--expose-gc");
  const collectGarbage: () => void = runInNewContext("gc");
  const collecting = setInterval(collectGarbage, 300);
  onTestFinished(() => clearInterval(collecting));
  const origin = await startSlowServer();
  const read = async (path: string) => textOf(await fetchStream(origin + path, () => 1000));
  const late = { kind: "timeout" };
  await Promise.all([
    expect(read("/slow")).resolves.toBe("一".repeat(10)),
    expect(read("/silent")).rejects.toMatchObject(late),
    expect(fetchWhole(`${origin}/slow`, 1000)).rejects.toMatchObject(late),
  ]);
});

test("the engine's own patience ends no request that may take longer", async () => {
  const usual = getGlobalDispatcher();
  setGlobalDispatcher(new Agent({ headersTimeout: 100, bodyTimeout: 100 }));
  onTestFinished(() => setGlobalDispatcher(usual));
  const { origin, close } = await startLocalServer(async (_, response) => {
    await pause(1500);
    response.write("一");
    await pause(1500);
    response.end("二");
  });
  onTestFinished(close);
  const read = async (limitMs: number) => textOf(await fetchStream(origin, () => limitMs));
  await Promise.all([
    expect(read(600_000)).resolves.toBe("一二"),
    expect(read(60_000)).rejects.toMatchObject({ kind: "timeout" }),
  ]);
});

test("an endless answer is given up, and a refusal counts without its reasons", async () => {
  let status = 200;
  const { origin, close } = await startLocalServer((_, response) => {
    response.writeHead(status);
    const send = () => {
      while (!response.destroyed && response.write("x".repeat(100_000)));
    };
    response.on("drain", send);
    send();
  });
  onTestFinished(close);
  const ask = () => fetchWhole(origin, 5000, {}, 1_000_000);
  await expect(ask()).rejects.toMatchObject({ kind: "tooLong" });
  status = 403;
  expect(await ask()).toMatchObject({ status: 403, body: Buffer.alloc(0) });
});

test.each<[string, string, HttpRequest, string | null]>([
  ["a login stays on its server", "https://b.test/", { method: "POST", body: "密码" }, null],
  ["so does a header that nobody knows", "https://b.test/", { headers: { "X-Key": "k" } }, null],
  ["another port is another server", "https://a.test:8443/", { body: "b", method: "POST" }, null],
  ["nothing leaves a secure connection", "http://a.test/", {}, null],
  ["a request that tells nothing", "https://b.test/", { headers: { Accept: "*" } }, "GET"],
  ["a request on its own server", "/v1/", { method: "POST", body: "b" }, "POST"],
])("a redirect: %s", async (_, location, request, followedAs) => {
  const asked: [url: string, init: RequestInit][] = [];
  vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
    asked.push([url, init]);
    return asked.length > 1
      ? new Response("好")
      : new Response(null, { status: 307, headers: { location } });
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  const answer = fetchWhole("https://a.test/v1", 5000, request);
  if (followedAs) expect((await answer).ok).toBe(true);
  else await expect(answer).rejects.toMatchObject({ kind: "redirect" });
  const next = asked[1] && [asked[1][0], asked[1][1].method ?? "GET", asked[1][1].body];
  expect(next).toEqual(
    followedAs ? [new URL(location, "https://a.test").href, followedAs, request.body] : undefined,
  );
});
