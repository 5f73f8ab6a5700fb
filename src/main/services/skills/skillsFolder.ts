import { readdirSync, readFileSync, realpathSync, statSync } from "node:fs";
import { dirname, join, sep } from "node:path";
import { decodeText } from "../../../shared/decodeText.ts";
import { SKILL_LENGTH_READ } from "../../../shared/longSkill.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import { randomCharacters } from "../../../shared/randomCharacters.ts";
import { skillKey } from "../../../shared/skillKey.ts";
import { collapseBlanks } from "../../../shared/text.ts";
import type { SkillManifest, SkillReadResult } from "../../../shared/types/skills.ts";
import { removeWhenFree, renameWhenFree } from "../../base/files.ts";
import { getSettingsSync, saveSettings } from "../settings/settings.ts";
import { parseFrontmatter } from "./frontmatter.ts";

export const SKILL_FILE = "SKILL.md";

const NOT_FOUND = "# 未找到技能\n\n该技能可能已被卸载或移动。";
const NOT_READABLE = "# 读取失败\n\n无法读取该技能的 SKILL.md。";
const IN_USE = "有文件正被其他程序使用，或文件夹没有写入权限。请关闭那个程序后重试";

export function currentSkillsDir(): string {
  return getSettingsSync().skillsDir;
}

/** Every skill of the folder, by name. Read anew each time: people change the files themselves. */
export function listLocalSkillsSync(): SkillManifest[] {
  const folder = currentSkillsDir();
  const disabled = new Set(getSettingsSync().disabledSkills);
  return foldersIn(folder)
    .flatMap((name) =>
      name.startsWith("@")
        ? foldersIn(join(folder, name)).map((id) => ({
            namespace: name.slice(1),
            id,
            path: join(folder, name, id),
          }))
        : [{ namespace: "local", id: name, path: join(folder, name) }],
    )
    .flatMap((place) => readManifest(place, !disabled.has(skillKey(place))) ?? [])
    .sort((a, b) => a.name.localeCompare(b.name));
}

/** Links to folders count; what can't be read doesn't. */
function foldersIn(folder: string): string[] {
  try {
    return readdirSync(folder).filter((name) => {
      if (name.startsWith(".")) return false;
      try {
        return statSync(join(folder, name)).isDirectory();
      } catch {
        return false;
      }
    });
  } catch {
    return [];
  }
}

function readManifest(
  { namespace, id, path }: Pick<SkillManifest, "namespace" | "id" | "path">,
  enabled: boolean,
): SkillManifest | undefined {
  let skillMd: string;
  try {
    skillMd = readSkillFile(path);
  } catch {
    // A folder without a readable file is no skill.
    return undefined;
  }
  const raw = parseFrontmatter(skillMd);
  return {
    id,
    namespace,
    name: raw.name || id,
    description: raw.description ?? "",
    version: raw.version || "0.0.0",
    source: namespace === "local" ? "local" : "installed",
    path,
    enabled,
    ...(skillMd.length > SKILL_LENGTH_READ && { isLong: true }),
    raw,
  };
}

function readSkillFile(folder: string): string {
  return decodeText(readFileSync(join(folder, SKILL_FILE)));
}

/** By "namespace/id", or by the id alone: then the first of that name. */
export function getSkillById(
  wanted: string,
  skills: SkillManifest[] = listLocalSkillsSync(),
): SkillManifest | undefined {
  return (
    skills.find((skill) => skillKey(skill) === wanted) ?? skills.find(({ id }) => id === wanted)
  );
}

export function readSkillMd(wanted: string): SkillReadResult {
  const skill = getSkillById(wanted);
  if (!skill) return { skillMd: NOT_FOUND };
  try {
    return { skillMd: readSkillFile(skill.path) };
  } catch {
    return { skillMd: NOT_READABLE };
  }
}

/** What is disabled stays so when the skill is deleted and installed again. */
export function toggleSkill(wanted: string, enabled: boolean): SkillManifest[] {
  const skills = listLocalSkillsSync();
  const skill = getSkillById(wanted, skills);
  if (!skill) return skills;
  const disabled = new Set(getSettingsSync().disabledSkills);
  if (enabled) disabled.delete(skillKey(skill));
  else disabled.add(skillKey(skill));
  saveSettings({ disabledSkills: [...disabled] });
  return listLocalSkillsSync();
}

export async function uninstallSkill(wanted: string): Promise<SkillManifest[]> {
  const skills = listLocalSkillsSync();
  const skill = getSkillById(wanted, skills);
  if (!skill) return skills;
  if (skill.source === "builtin") throw new Error("内置技能不可卸载");
  // Of a skill that is a link only the link goes: where that lies counts.
  if (!isInside(currentSkillsDir(), dirname(skill.path))) {
    throw new Error("拒绝删除 skills 目录之外的路径");
  }
  // "poetry" and "@local/poetry" have one key: nobody can say which of them was meant.
  if (skills.filter((other) => skillKey(other) === skillKey(skill)).length > 1) {
    throw new Error(`技能目录里有两个「${skillKey(skill)}」，请在文件夹中手动删除不需要的一个`);
  }
  // The list leaves out what begins with a point. A skill with a file in use elsewhere stays whole.
  const removed = join(dirname(skill.path), `.removed-${randomCharacters(8)}`);
  try {
    await renameWhenFree(skill.path, removed);
  } catch (error) {
    const reason = messageOf(error);
    throw new Error(`卸载失败：${/^E(PERM|BUSY|ACCES)/.test(reason) ? IN_USE : reason}`);
  }
  await removeWhenFree(removed).catch((error) => {
    console.error("[skills] 清理已卸载的技能失败:", error);
  });
  return listLocalSkillsSync();
}

/** Whether one path lies in another, wherever links lead. */
function isInside(folder: string, path: string): boolean {
  return (realpathSync(path) + sep).startsWith(realpathSync(folder) + sep);
}

/** One line for each enabled skill: what the chat agent tells the model. */
export async function getEnabledSkillsText(): Promise<string> {
  return listLocalSkillsSync()
    .filter(({ enabled }) => enabled)
    .map(({ name, description }) => `- ${name}：${collapseBlanks(description)}`)
    .join("\n");
}
