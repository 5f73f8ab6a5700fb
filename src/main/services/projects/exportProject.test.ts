import { mkdirSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from "node:fs";
import { expect, test } from "vitest";
import type { ExportFormat } from "../../../shared/types/project.ts";
import { startTestCore } from "../../testing/testCore.ts";

test.each<[ExportFormat, string]>([
  [
    "md",
    "# 山/海:一\n\n> 一座山\n\n## 第一卷\n\n### 第1章\n\n有字。\n\n### 第2章\n\n（未生成正文）\n",
  ],
  ["txt", "山/海:一\n\n一座山\n\n【第一卷】\n\n〖第1章〗\n有字。\n\n〖第2章〗\n（未生成正文）\n"],
])("a project saved as %s", async (format, expected) => {
  const core = await startTestCore();
  const target = { chaptersPerVolume: 2 };
  const init = { kind: "novel", title: "山/海:一", premise: "一座山", target } as const;
  const { id, volumes } = await core.invoke("projects.create", init);
  await core.invoke("projects.updateChapter", id, volumes[0]?.chapters[0]?.id ?? "", {
    content: "有字。",
  });
  await expect(core.invoke("projects.exportProject", id, format)).rejects.toThrow("已取消导出");

  const path = core.path(`out.${format}`);
  core.platform.pickedPath = path;
  expect(await core.invoke("projects.exportProject", id, format)).toEqual({ path });
  expect(readFileSync(path, "utf8")).toBe(expected);
  expect(core.platform.dialogs.at(-1)).toEqual({
    title: "导出作品",
    fileName: `山_海_一.${format}`,
    filter: { name: format.toUpperCase(), extension: format },
  });

  await core.invoke("projects.exportProject", id, "json");
  expect(readFileSync(path)).toEqual(readFileSync(core.path("projects", `${id}.json`)));
});

test("Markdown shows a chapter as it was written", async () => {
  const core = await startTestCore();
  const init = { kind: "short_drama", title: "雨", premise: "一\n二", target: {} } as const;
  const { id, volumes } = await core.invoke("projects.create", init);
  const content = [
    ...["雨停了。", "", "---", "", "他说：", "", "        沈砚", "第二夜", "-----"],
    ...[
      "[画面]: 海面",
      "[林晚](怒)：你走",
      "[官网](https://a.example)",
      "",
      "~~~~",
      "```",
      "<System>",
    ],
  ].join("\n");
  await core.invoke("projects.updateChapter", id, volumes[0]?.chapters[0]?.id ?? "", { content });
  const path = core.path("out.md");
  core.platform.pickedPath = path;
  await core.invoke("projects.exportProject", id, "md");

  const exported = readFileSync(path, "utf8");
  expect(exported).toContain("\n> 一  \n> 二\n");
  expect(exported).toContain(
    [
      ...["雨停了。", "", "---", "", "他说：", ""],
      ...[`${"\u00a0".repeat(8)}沈砚  `, "第二夜  ", "\\-----  "],
      ...[
        "\\[画面]: 海面  ",
        "\\[林晚](怒)：你走  ",
        "[官网](https://a.example)",
        "",
        "\\~\\~\\~\\~  ",
        "\\`\\`\\`  ",
        "\\<System>\n",
      ],
    ].join("\n"),
  );
});

test("a missing project fails before any dialog", async () => {
  const core = await startTestCore();
  await expect(core.invoke("projects.exportProject", "none", "md")).rejects.toThrow("作品不存在");
  expect(core.platform.dialogs).toEqual([]);
});

test("an export replaces neither a work nor a stranger's file", async () => {
  const core = await startTestCore();
  const init = { kind: "novel", title: "山海", premise: "", target: {} } as const;
  const project = await core.invoke("projects.create", init);
  const name = `${project.id}.json`;
  mkdirSync(core.path("desk"));
  symlinkSync(core.path("projects"), core.path("desk", "works"), "junction");
  const ours = [`projects/${name}`, "projects/new.md", `desk/works/${name}`, "data/settings.json"];
  for (const path of ours) {
    core.platform.pickedPath = core.path(path);
    await expect(core.invoke("projects.exportProject", project.id, "md")).rejects.toThrow(
      "不能导出到砚羽自己的数据文件夹",
    );
  }
  expect(core.readJson("projects", name)).toEqual(project);

  writeFileSync(core.path("desk", "山海.md.tmp"), "a stranger's");
  core.platform.pickedPath = core.path("desk", "山海.md");
  await core.invoke("projects.exportProject", project.id, "md");
  expect(readdirSync(core.path("desk")).sort()).toEqual(["works", "山海.md", "山海.md.tmp"]);
  expect(readFileSync(core.path("desk", "山海.md.tmp"), "utf8")).toBe("a stranger's");
});
