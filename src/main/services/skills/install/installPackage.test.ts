import { existsSync, readdirSync, readFileSync, statSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { type ZipEntry, zipOf } from "../../../selfcheck/zip.ts";
import { startTestCore } from "../../../testing/testCore.ts";
import { skillsFolder } from "../../../testing/testSkills.ts";
import { installPackage, safeSegment } from "./installPackage.ts";

const SKILL = { name: "SKILL.md", text: "---\nname: 诗\n---\n这里提到 ../ 和 ..\\ 无妨" };
/** "资料" as Chinese Windows encodes it. */
const WINDOWS_NAME = Buffer.from("d7cac1cf", "hex");
const DEFLATED = 8;
const DAMAGED = "解压失败：安装包已损坏，或不是可用的 zip 文件";
const UNSAFE = "安装包包含非法路径（路径穿越），已拒绝安装";

async function install(bytes: Buffer, os?: "win32") {
  const core = await startTestCore();
  if (os) Object.assign(core.platform, { os });
  const place = { namespace: "team", slug: "poet", alreadyInstalled: "已有" };
  const outcome = await installPackage({ ...place, download: async () => bytes }).catch(
    (error: Error) => error.message,
  );
  const folder = join(skillsFolder(core), "@team");
  return { outcome, folder, names: existsSync(folder) ? readdirSync(folder) : [] };
}

test.each<[string, ZipEntry[], string[]]>([
  ["at its top", [SKILL, { name: "a/SKILL.md", text: "" }], ["SKILL.md", "a"]],
  [
    "in a folder",
    [
      { ...SKILL, name: "x/SKILL.md" },
      { name: "也有/资料.md", text: "" },
    ],
    ["SKILL.md"],
  ],
  [
    "among Chinese names, also those that Windows writes, and empty folders",
    [
      SKILL,
      { name: "年表 一.md", text: "" },
      { name: WINDOWS_NAME, text: "" },
      { name: "空/", text: "" },
    ],
    ["SKILL.md", "年表 一.md", "空", "资料"].sort(),
  ],
  [
    "with Windows paths",
    [
      { ...SKILL, name: "x\\SKILL.md" },
      { name: "x\\b\\c.md", text: "" },
    ],
    ["SKILL.md", "b"],
  ],
  [
    "among 200 files",
    [
      SKILL,
      ...Array.from({ length: 200 }, (_, n) => ({ name: `很长的文件夹名/${n}.md`, text: "x" })),
    ],
    ["SKILL.md", "很长的文件夹名"],
  ],
])("a package with its skill %s is installed", async (_, entries, expected) => {
  const { outcome, folder, names } = await install(zipOf(entries));
  expect(outcome).toMatchObject({ name: "诗", namespace: "team", id: "poet" });
  expect(names).toEqual(["poet"]);
  expect(readdirSync(join(folder, "poet")).sort()).toEqual(expected);
  expect(readFileSync(join(folder, "poet", "SKILL.md"), "utf8")).toBe(SKILL.text);
});

test.skipIf(process.platform === "win32")("scripts of a package can be run", async () => {
  const script = { name: "run.sh", text: "", mode: 0o100755 };
  const { folder } = await install(zipOf([SKILL, script]));
  const isExecutable = (name: string) => (statSync(join(folder, "poet", name)).mode & 0o100) !== 0;
  expect(["run.sh", "SKILL.md"].map(isExecutable)).toEqual([true, false]);
});

test("on Windows files have names that Windows takes", async () => {
  const odd = ["谁来了?.md", "第1幕:起/con.md"].map((name) => ({ name, text: "" }));
  const { folder } = await install(zipOf([SKILL, ...odd]), "win32");
  const names = readdirSync(join(folder, "poet"), { recursive: true }).map(String);
  expect(names.sort()).toEqual(["SKILL.md", "第1幕_起", join("第1幕_起", "_con.md"), "谁来了_.md"]);
});

/** One letter of the skill's text is another. */
function spoilt(zip: Buffer): Buffer {
  zip[zip.indexOf("---")] = 0x2a;
  return zip;
}

/** The directory tells of one gigabyte, packed well. */
function swollen(zip: Buffer): Buffer {
  const entry = zip.indexOf("PK\u0001\u0002");
  zip.writeUInt16LE(DEFLATED, entry + 10);
  zip.writeUInt32LE(2 ** 30, entry + 24);
  return zip;
}

const packageWith = (...entries: ZipEntry[]) => zipOf([SKILL, ...entries]);

test.each<[string, Buffer, string]>([
  ["is too small", Buffer.alloc(99), "下载内容异常（文件过小）"],
  ["is no archive", Buffer.alloc(100, "x"), DAMAGED],
  ["has a spoilt file", spoilt(zipOf([SKILL])), DAMAGED],
  ["would fill the disk", swollen(zipOf([SKILL])), "解压失败：安装包的内容太多"],
  ["leaves its folder", packageWith({ name: "a/../../b", text: "" }), UNSAFE],
  ["leaves it the Windows way", packageWith({ name: "..\\b", text: "" }), UNSAFE],
  ["names a drive", packageWith({ name: "C:/b", text: "" }), UNSAFE],
  ["holds a link", packageWith({ name: "b", text: "/etc/passwd", mode: 0o120777 }), UNSAFE],
  [
    "hides its skill",
    zipOf([{ ...SKILL, name: "a/b/SKILL.md" }]),
    "安装包缺少根级 SKILL.md，可能不是合法技能包",
  ],
])("a package that %s is refused and leaves nothing", async (_, bytes, expected) => {
  const { outcome, names } = await install(bytes);
  expect(outcome).toBe(expected);
  expect(names).toEqual([]);
});

test("names become one folder each", () => {
  expect(["a/b", "..\\x", "...", "诗 词."].map(safeSegment)).toEqual(["a_b", "_x", "", "诗 词."]);
});
