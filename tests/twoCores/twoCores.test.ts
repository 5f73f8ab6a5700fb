import { type ChildProcess, fork } from "node:child_process";
import { once } from "node:events";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { startTestCore } from "../../src/main/testing/testCore.ts";
import { bundled } from "../bundled.ts";
import type { Action } from "./computer.ts";

async function answer(computer: ChildProcess): Promise<void> {
  const [failure] = await once(computer, "message");
  expect(failure).toBeNull();
}

test("what two computers write in turn, with the same work open, is all there", async () => {
  const core = await startTestCore();
  await core.invoke("projects.create", { kind: "novel", title: "潮信", premise: "", target: {} });
  await core.invoke("sessions.create", { title: "夜谈" });
  await core.quit();

  const program = await bundled(
    new URL("computer.ts", import.meta.url),
    join(core.path(), "computer.mjs"),
  );
  const start = async () => {
    const computer = fork(program, [core.path()]);
    onTestFinished(() => void computer.kill());
    await answer(computer);
    return (action: Action, sentence?: string) => {
      computer.send([action, sentence]);
      return answer(computer);
    };
  };
  const computers = [await start(), await start()];
  for (const tell of computers) await tell("open");
  const sentences = [..."一二三四五六"].map((n) => `第${n}句，海雾涌进来。`);
  for (const [turn, sentence] of sentences.entries()) {
    await computers[turn % 2]?.("write", sentence);
  }
  for (const tell of computers) await tell("end");

  const next = await startTestCore(core.path());
  const [work] = await next.invoke("projects.list");
  const { docs, canvas } = (await next.invoke("projects.get", work?.id ?? "")) ?? {};
  const places = {
    chats: await next.invoke("sessions.list"),
    drafts: await next.invoke("publish.drafts"),
    documents: docs?.map(({ content }) => content),
    titles: docs?.map(({ title }) => title),
    canvas,
  };
  for (const [name, place] of Object.entries(places)) {
    const text = JSON.stringify(place);
    expect(
      sentences.filter((sentence) => !text.includes(sentence)),
      name,
    ).toEqual([]);
  }
});
