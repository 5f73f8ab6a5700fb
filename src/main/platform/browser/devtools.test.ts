/*
 * Plays the engine with two in-memory streams and checks message framing, event delivery and what
 * happens when the engine ends.
 */
import { PassThrough } from "node:stream";
import { expect, onTestFinished, test, vi } from "vitest";
import { connectDevtools } from "./devtools.ts";

test("messages are read whole wherever the pipe cuts them; the engine's end fails what waits", async () => {
  const toEngine = new PassThrough();
  const fromEngine = new PassThrough();
  const devtools = connectDevtools(toEngine, fromEngine);
  const urls: string[] = [];
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  // The first listener throws on purpose: the second must still get the event, and the error is
  // logged once.
  devtools.session("page").on("Page.windowOpen", () => {
    throw new Error("a fault of ours");
  });
  devtools.session("page").on("Page.windowOpen", ({ url }) => urls.push(url));

  const version = devtools.send("Browser.getVersion");
  const never = devtools.session("page").send("Page.enable");
  const event = { sessionId: "page", method: "Page.windowOpen", params: { url: "砚羽" } };
  // Ids count from 1 across all sessions, so this answers the version request and leaves the other
  // waiting.
  const answer = { id: 1, result: { product: "Chrome/1" } };
  const bytes = Buffer.from(`${JSON.stringify(event)}\0${JSON.stringify(answer)}\0`);
  // Single bytes also cut the Chinese characters apart, which decoding chunk by chunk would
  // garble.
  for (const byte of bytes) fromEngine.write(Buffer.of(byte));

  expect(await version).toEqual({ product: "Chrome/1" });
  expect(urls).toEqual(["砚羽"]);
  expect(log).toHaveBeenCalledOnce();
  fromEngine.destroy();
  await expect(never).rejects.toThrow();
  await expect(devtools.send("Browser.close")).rejects.toThrow();
});
