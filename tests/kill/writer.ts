// Writes every store in a loop until it is killed. Says on standard output which state comes next.
import { writeSync } from "node:fs";
import { doLastWork } from "../../src/main/base/quit.ts";
import { startCore } from "../../src/main/core.ts";
import { headlessPlatform } from "../../src/main/platform/headless.ts";

const [userDataDir = ""] = process.argv.slice(2);
const core = await startCore(headlessPlatform({ userDataDir }));

const [brief] = await core.invoke("projects.list");
const { id } =
  brief ??
  (await core.invoke("projects.create", { kind: "novel", title: "", premise: "0", target: {} }));
const [known] = await core.invoke("sessions.list");
const session = known ?? (await core.invoke("sessions.create", { title: "0" }));

for (let n = Number(brief?.premise ?? 0) + 1; ; n += 1) {
  writeSync(1, `${n}\n`);
  await core.invoke("projects.update", id, { premise: `${n}`, title: "山".repeat(100_000) });
  await core.invoke("sessions.rename", session.id, `${n}`);
  await core.invoke("settings.set", { profileName: `${n}`, avatarDataUrl: "羽".repeat(100_000) });
  await doLastWork();
}
