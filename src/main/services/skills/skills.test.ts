import { existsSync, mkdirSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { expect, test } from "vitest";
import { newDataRoot, startTestCore } from "../../testing/testCore.ts";
import { skillsFolder, writeSkills } from "../../testing/testSkills.ts";
import { getEnabledSkillsText } from "./skillsFolder.ts";

const skill = (name: string, description = "") =>
  `---\nname: ${name}\ndescription: ${description}\nversion: 1.2.0\n---\n正文`;

test("skills lie in the folder and in namespace folders, by name", async () => {
  const core = await startTestCore();
  expect(await core.invoke("skills.listLocal")).toEqual([]);
  writeSkills(core, {
    poetry: skill("b 诗", "写诗"),
    plain: "没有说明",
    "@team/outline": skill("a 大纲"),
    "@team": skill("不是技能"),
    ".hidden": skill("不是技能"),
  });
  mkdirSync(join(skillsFolder(core), "empty"));
  symlinkSync(join(skillsFolder(core), "poetry"), join(skillsFolder(core), "@team", "linked"));

  expect(await core.invoke("skills.listLocal")).toMatchObject([
    { id: "outline", namespace: "team", name: "a 大纲", source: "installed", enabled: true },
    { id: "linked", namespace: "team", name: "b 诗" },
    { id: "poetry", namespace: "local", version: "1.2.0", source: "local", description: "写诗" },
    { id: "plain", name: "plain", version: "0.0.0", raw: {} },
  ]);
});

test("of two skills in folders of one name the one that is meant is changed", async () => {
  const core = await startTestCore();
  writeSkills(core, { poet: skill("b", "自己的"), "@community/poet": skill("a") });
  expect(await getEnabledSkillsText()).toBe("- a：\n- b：自己的");

  await core.invoke("skills.toggle", "local/poet", false);
  expect(await getEnabledSkillsText()).toBe("- a：");
  const { skillMd } = await core.invoke("skills.readSkill", "local/poet");
  expect(skillMd).toContain("自己的");
  expect(await core.invoke("skills.uninstall", "local/poet")).toMatchObject([{ name: "a" }]);
  expect(await core.invoke("skills.uninstall", "poet")).toEqual([]);

  writeSkills(core, { poet: skill("回来") });
  expect(await core.invoke("skills.listLocal")).toMatchObject([{ enabled: false }]);
  const [enabled] = await core.invoke("skills.toggle", "poet", true);
  expect(enabled?.enabled).toBe(true);
});

test("what can't be told apart isn't deleted", async () => {
  const core = await startTestCore();
  writeSkills(core, { poet: skill("a"), "@local/poet": skill("b") });
  await expect(core.invoke("skills.uninstall", "local/poet")).rejects.toThrow(
    "请在文件夹中手动删除",
  );
  expect(await core.invoke("skills.listLocal")).toHaveLength(2);
});

test("a burst of changes outside the program is told once", async () => {
  const root = newDataRoot();
  const folder = join(root, ".agents", "skills");
  mkdirSync(join(folder, "poet"), { recursive: true });
  const core = await startTestCore(root);
  const pushes: number[] = [];
  core.onPush((event) => event === "skillsChanged" && pushes.push(Date.now()));
  // The watcher looks round first.
  await pause(200);
  for (let n = 0; n < 5; n += 1) {
    writeFileSync(join(folder, "poet", "SKILL.md"), `${n}`);
    await pause(20);
  }
  const last = Date.now();
  await expect.poll(() => pushes.length, { timeout: 3000 }).toBe(1);
  expect(pushes[0]).toBeGreaterThan(last + 400);
  await core.quit();
  rmSync(join(folder, "poet"), { recursive: true });
  await pause(600);
  expect(pushes).toHaveLength(1);
  expect(existsSync(folder)).toBe(true);
});
