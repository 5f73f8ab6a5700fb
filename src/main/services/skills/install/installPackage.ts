import { lstatSync } from "node:fs";
import { mkdir, rm } from "node:fs/promises";
import { join } from "node:path";
import { nameCharacters, portableName } from "../../../../shared/fileName.ts";
import { randomCharacters } from "../../../../shared/randomCharacters.ts";
import { skillKey } from "../../../../shared/skillKey.ts";
import type { SkillManifest } from "../../../../shared/types/skills.ts";
import { platform } from "../../../base/currentPlatform.ts";
import { renameWhenFree } from "../../../base/files.ts";
import { currentSkillsDir, getSkillById, SKILL_FILE } from "../skillsFolder.ts";
import { notifySkillsChanged } from "../skillsWatcher.ts";
import { type PackedFile, readPackage } from "./skillPackage.ts";

/** A failure whose sentence stands for itself, without "安装失败：" before it. */
export class InstallRefusal extends Error {}

export interface PackageInstall {
  /** Both as `safeSegment` leaves them. */
  namespace: string;
  slug: string;
  alreadyInstalled: string;
  download: () => Promise<Buffer>;
}

/** A text as the name of one folder. It may become empty. */
export function safeSegment(text: string): string {
  return nameCharacters(text).replace(/^\.+/, "");
}

/** Puts a skill's zip package into the skills folder: the whole skill or nothing of it. */
export async function installPackage(install: PackageInstall): Promise<SkillManifest | undefined> {
  const { namespace, slug, alreadyInstalled, download } = install;
  if (!slug) throw new Error("技能名无效");
  const folder = join(currentSkillsDir(), `@${namespace}`);
  const destination = join(folder, slug);
  const refuseExisting = () => {
    if (lstatSync(destination, { throwIfNoEntry: false })) {
      throw new InstallRefusal(alreadyInstalled);
    }
  };

  refuseExisting();
  const files = skillFiles(await readPackage(await download()));
  // The scan of the skills folder leaves out what begins with a point.
  const unfinished = join(folder, `.unfinished-${randomCharacters(8)}`);
  try {
    await mkdir(unfinished, { recursive: true });
    for (const { name, saveAs } of files) await saveAs(join(unfinished, nameHere(name)));
    // The same skill may have been installed meanwhile.
    refuseExisting();
    await renameWhenFree(unfinished, destination);
  } catch (error) {
    await rm(unfinished, { recursive: true, force: true }).catch(() => {});
    throw error;
  }
  notifySkillsChanged();
  return getSkillById(skillKey({ namespace, id: slug }));
}

/** Other systems take names that Windows can't. */
function nameHere(path: string): string {
  return platform().os === "win32" ? path.split("/").map(portableName).join("/") : path;
}

/** The package itself is the skill, or else the first of its folders that holds one. */
function skillFiles(files: PackedFile[]): PackedFile[] {
  const roots = files
    .map(({ name }) => name.split("/"))
    .filter((path) => path.length <= 2 && path.at(-1) === SKILL_FILE)
    .map((path) =>
      path
        .slice(0, -1)
        .map((folder) => `${folder}/`)
        .join(""),
    );
  const [root] = roots.sort();
  if (root === undefined) throw new Error("安装包缺少根级 SKILL.md，可能不是合法技能包");
  return files
    .filter(({ name }) => name.startsWith(root))
    .map((file) => ({ ...file, name: file.name.slice(root.length) }));
}
