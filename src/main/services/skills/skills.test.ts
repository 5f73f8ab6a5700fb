/*
 * Drives the skills service through a running test core and real folders on disk. The tests put
 * skills into the skills folder directly, call commands such as "skills.uninstall" by name, then
 * check both the returned list and what lies on the disk. That works without any reload because
 * the service reads the folder anew for its lists. The last test also checks how the watcher
 * gathers changes into one push.
 */
import { existsSync, mkdirSync, readdirSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { rename } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { expect, test, vi } from "vitest";
import { newDataRoot, startTestCore } from "../../testing/testCore.ts";
import { skillsFolder, writeSkills } from "../../testing/testSkills.ts";
import { getEnabledSkillsText } from "./skillsFolder.ts";

// With a spy the real functions go on working, so the tests really touch the disk, yet one of them
// can make rename fail for a while.
vi.mock("node:fs/promises", { spy: true });

const skill = (name: string, description = "") =>
  `---\nname: ${name}\ndescription: ${description}\nversion: 1.2.0\n---\n正文`;

/** On Windows this kind needs no special right. */
const link = (target: string, path: string) => symlinkSync(target, path, "junction");

// Skills come sorted by name, not by folder: "a 大纲" leads although its folder is "outline". The
// two named "b 诗" tie, and the sort leaves them in the order in which their folders were read.
test("skills lie in the folder and in namespace folders, by name", async () => {
  const core = await startTestCore();
  expect(await core.invoke("skills.listLocal")).toEqual([]);
  writeSkills(core, {
    poetry: `\uFEFF${skill("b 诗", "写诗")}`,
    plain: "没有说明",
    "@team/outline": skill("a 大纲"),
    "@team": skill("不是技能"),
    ".hidden": skill("不是技能"),
    // As an editor of older Chinese systems writes it.
    old: Buffer.from("2d2d2d0a6e616d653a20d0f8d0b40a2d2d2d0a", "hex"),
  });
  mkdirSync(join(skillsFolder(core), "empty"));
  // A link to a folder counts as a skill with an id of its own, here "linked", while its name
  // comes from the file it leads to.
  link(join(skillsFolder(core), "poetry"), join(skillsFolder(core), "@team", "linked"));
  // The target doesn't exist, so asking for its kind throws and the link is left out.
  link(join(skillsFolder(core), "gone"), join(skillsFolder(core), "broken"));

  expect(await core.invoke("skills.listLocal")).toMatchObject([
    { id: "outline", namespace: "team", name: "a 大纲", source: "installed", enabled: true },
    { id: "linked", namespace: "team", name: "b 诗" },
    { id: "poetry", namespace: "local", version: "1.2.0", source: "local", description: "写诗" },
    { id: "plain", name: "plain", version: "0.0.0", raw: {} },
    { id: "old", name: "续写" },
  ]);
});

test("of two skills in folders of one name the one that is meant is changed", async () => {
  const core = await startTestCore();
  writeSkills(core, { poet: skill("b", "自己的"), "@community/poet": skill("a") });
  expect(await getEnabledSkillsText()).toBe("- a：\n- b：自己的");

  // The key "local/poet" singles out one of the two, though both have the id "poet".
  await core.invoke("skills.toggle", "local/poet", false);
  expect(await getEnabledSkillsText()).toBe("- a：");
  const { skillMd } = await core.invoke("skills.readSkill", "local/poet");
  expect(skillMd).toContain("自己的");
  expect(await core.invoke("skills.uninstall", "local/poet")).toMatchObject([{ name: "a" }]);
  expect(await core.invoke("skills.uninstall", "poet")).toEqual([]);

  // The settings still hold the key "local/poet" after the uninstall, so a new skill in that place
  // starts disabled.
  writeSkills(core, { poet: skill("回来") });
  expect(await core.invoke("skills.listLocal")).toMatchObject([{ enabled: false }]);
  const [enabled] = await core.invoke("skills.toggle", "poet", true);
  expect(enabled?.enabled).toBe(true);
});

// Both folders give the key "local/poet". The uninstall counts the skills with that key and stops
// before it renames anything.
test("what can't be told apart isn't deleted", async () => {
  const core = await startTestCore();
  writeSkills(core, { poet: skill("a"), "@local/poet": skill("b") });
  await expect(core.invoke("skills.uninstall", "local/poet")).rejects.toThrow(
    "请在文件夹中手动删除",
  );
  expect(await core.invoke("skills.listLocal")).toHaveLength(2);
});

// Here the skills folder is itself a link, and so are one namespace folder and one skill in it.
// What counts is the real place of the folder that holds the skill.
test("uninstalling removes links, never what they lead to", async () => {
  const outside = newDataRoot();
  const core = await startTestCore();
  const [folder = "", repo = "", single = ""] = ["skills", "repo", "single"].map((name) =>
    join(outside, name),
  );
  for (const path of [core.path(".agents"), folder, repo, single]) mkdirSync(path);
  link(folder, skillsFolder(core));
  link(repo, join(folder, "@repo"));
  link(single, join(folder, "single"));
  writeSkills(core, { poet: skill("a"), "@repo/draft": skill("b"), single: skill("c") });

  // The parent of "draft" really lies in the repository, outside the skills folder. The parent of
  // "single" is the skills folder, so that link may go.
  await expect(core.invoke("skills.uninstall", "repo/draft")).rejects.toThrow("目录之外");
  await core.invoke("skills.uninstall", "single");
  expect(await core.invoke("skills.uninstall", "poet")).toMatchObject([{ name: "b" }]);
  expect(readdirSync(folder)).toEqual(["@repo"]);
  expect(readdirSync(repo)).toEqual(["draft"]);
  expect(readdirSync(single)).toEqual(["SKILL.md"]);
});

test("a skill with a file in use elsewhere stays whole", async () => {
  const core = await startTestCore();
  writeSkills(core, { poet: skill("a") });
  // Each rename fails until the reset, so repeated attempts within the uninstall would fail as
  // well.
  vi.mocked(rename).mockRejectedValue(Object.assign(new Error("EPERM: x"), { code: "EPERM" }));
  const uninstalling = core.invoke("skills.uninstall", "poet");
  await expect(uninstalling).rejects.toThrow("卸载失败：有文件正被其他程序使用");
  vi.mocked(rename).mockReset();
  expect(await core.invoke("skills.uninstall", "poet")).toEqual([]);
  // This listing would also show a leftover folder whose name begins with a point, which the list
  // of skills hides.
  expect(readdirSync(skillsFolder(core))).toEqual([]);
});

test("a burst of changes outside the program is told once", async () => {
  const root = newDataRoot();
  const folder = join(root, ".agents", "skills");
  const repository = newDataRoot();
  for (const name of [".git", "docs"]) mkdirSync(join(repository, name));
  // The folder has to exist before the core starts, since no watcher is set up for a missing one.
  mkdirSync(join(folder, "poet", "node_modules"), { recursive: true });
  link(repository, join(folder, "linked"));
  const core = await startTestCore(root);
  const pushes: number[] = [];
  core.onPush((event) => event === "skillsChanged" && pushes.push(Date.now()));
  // The watcher looks round first.
  await pause(200);
  // Writes 0 to 2 go to "poet", 3 and 4 to the repository, which is seen through the link. They
  // come about 20 ms apart, and each change restarts the wait of 500 ms, so one push is left.
  for (let n = 0; n < 5; n += 1) {
    writeFileSync(join(n < 3 ? join(folder, "poet") : repository, "SKILL.md"), `${n}`);
    await pause(20);
  }
  const last = Date.now();
  await expect.poll(() => pushes.length, { timeout: 3000 }).toBe(1);
  // The last write came some 20 ms before this moment, so the push is due about 480 ms after it.
  // The limit of 400 leaves some room.
  expect(pushes[0]).toBeGreaterThan(last + 400);
  // None of these may be told: two lie in folders that are skipped by name, and "docs" lies behind
  // a link without being the skill's own SKILL.md.
  for (const path of ["linked/.git", "linked/docs", "poet/node_modules"]) {
    writeFileSync(join(folder, path, "a.md"), "");
  }
  await pause(700);
  await core.quit();
  // Quitting closes the watcher and clears its timer, so this deletion must not add a push.
  rmSync(join(folder, "poet"), { recursive: true });
  await pause(600);
  expect(pushes).toHaveLength(1);
  expect(existsSync(folder)).toBe(true);
});
