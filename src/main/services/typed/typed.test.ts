import { cpSync, readdirSync } from "node:fs";
import { expect, test } from "vitest";
import { workReplies } from "../../../shared/workReplies.ts";
import { startTestCore } from "../../testing/testCore.ts";

test("replies about a work are read one by one, and go with it", async () => {
  const { invoke } = await startTestCore();
  await invoke("typed.keep", "replies/idea", "灯塔");
  await invoke("typed.keep", "replies/p/c1/diagnose", "总分：68");
  await invoke("typed.keep", "replies/p/c2/diagnose", "总分：70");
  await invoke("typed.keep", "replies/other/c1/diagnose", "总分：90");
  expect(await invoke("typed.all")).toEqual({ "replies/idea": "灯塔" });
  expect(await invoke("typed.get", "replies/p/c1/diagnose")).toBe("总分：68");

  await invoke("typed.keep", workReplies("p"), null);
  expect(await invoke("typed.get", "replies/p/c2/diagnose")).toBeNull();
  expect(await invoke("typed.get", "replies/other/c1/diagnose")).toBe("总分：90");
});

test("a sync program's copy of what was typed brings nothing back", async () => {
  const { invoke, path } = await startTestCore();
  await invoke("typed.keep", "homeIdea/idea", "雨");
  const folder = path("data", "typed");
  const [file = ""] = readdirSync(folder);
  for (const name of [`${file.replace(".json", "")} (冲突副本).json`, "00.json"]) {
    cpSync(`${folder}/${file}`, `${folder}/${name}`);
  }
  await invoke("typed.keep", "homeIdea/idea", null);
  expect(await invoke("typed.all")).toEqual({});
  await invoke("typed.keep", "homeIdea/idea", "雪");
  expect(await invoke("typed.all")).toEqual({ "homeIdea/idea": "雪" });
});
