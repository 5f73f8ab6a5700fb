import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { startLocalServer } from "../../src/main/selfcheck/localServer.ts";
import { answer } from "../../src/main/selfcheck/mockLlm.ts";
import { handsOn } from "./hands.ts";
import { launchApp } from "./launch.ts";

/** A key store in a folder, which gives the program's key while the file "open" lies there. */
const KEY_STORE = `
const { existsSync, readFileSync, writeFileSync } = require("node:fs");
const load = require.extensions[".js"];
const pause = () => Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 50);
class Entry {
  constructor(_, name) { this.file = __dirname + "/" + name; }
  getPassword() {
    while (this.file.endsWith("storage-key") && !existsSync(__dirname + "/open")) pause();
    return existsSync(this.file) ? readFileSync(this.file, "utf8") : null;
  }
  setPassword(key) { writeFileSync(this.file, key); }
}
require.extensions[".js"] = (module, file) => {
  if (/@napi-rs.keyring/.test(file)) module.exports = { Entry };
  else load(module, file);
};`;

test("the window doesn't wait for the key store, and what needs a key does", async () => {
  const folder = mkdtempSync(join(tmpdir(), "keys-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const [keyStore, opened] = [join(folder, "store.cjs"), join(folder, "open")];
  writeFileSync(keyStore, KEY_STORE);
  writeFileSync(opened, "");
  const keysSent: (string | undefined)[] = [];
  const model = await startLocalServer((request, response) => {
    keysSent.push(request.headers.authorization);
    void answer(request, response, {});
  });
  onTestFinished(model.close);
  const app = await launchApp({ env: { NODE_OPTIONS: `--require "${keyStore}"` } });
  onTestFinished(app.close);
  const { open, sees } = handsOn(() => app.page);
  const stored = (name: string) => readFileSync(join(app.dataRoot, "data", name), "utf8");
  const sessionId = await app.page.evaluate(async (baseUrl) => {
    const channel = { id: "own", label: "渠道", baseUrl, apiKey: "sk-own", models: ["m"] };
    const providers = [{ ...channel, enabled: true, isCustom: true }];
    await api.settings.set({ providers, activeProviderId: "own", activeModel: "m" });
    return (await api.sessions.create()).id;
  }, `${model.origin}/v1`);
  await app.quit();
  const settings = stored("settings.json");
  expect(settings).not.toContain("sk-own");

  rmSync(opened);
  await app.restart();
  const say = async (words: string) => {
    await open(`chat/${sessionId}`);
    await app.page.click("textarea");
    await app.page.keyboard.type(words);
    await app.page.keyboard.press("Enter");
    await sees(words);
  };
  await say("潮水退了以后呢？");
  await app.quit();
  expect(stored("sessions.json")).toContain("潮水退了以后呢？");
  expect(stored("settings.json")).toBe(settings);

  await app.restart();
  await say("那么守灯人呢？");
  // What the notice has the page read again still shows the question.
  await sees("系统的密钥库还没有打开");
  await sees("那么守灯人呢？");
  await app.screenshot("key-store-waits");
  expect(keysSent).toEqual([]);
  writeFileSync(opened, "");
  await sees("建议先确定题材与人设");
  expect(keysSent).toEqual(["Bearer sk-own"]);
});
