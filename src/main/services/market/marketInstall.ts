import { messageOf } from "../../../shared/messageOf.ts";
import type { SkillInstallResult } from "../../../shared/types/skills.ts";
import { InstallRefusal, installPackage, safeSegment } from "../skills/install/installPackage.ts";
import { withoutAt } from "./marketItems.ts";
import { downloadZip } from "./marketRequest.ts";

/** Installs a skill of the public market. Every failure is an answer. */
export async function marketInstall(slug: string, namespace?: string): Promise<SkillInstallResult> {
  const place = {
    slug: safeSegment(slug),
    namespace: safeSegment(withoutAt(namespace || "community")),
  };
  try {
    const skill = await installPackage({
      ...place,
      alreadyInstalled: "该技能已安装",
      download: () => downloadZip(place.slug, place.namespace),
    });
    const message = skill ? `已安装 ${skill.name}（版本 ${skill.version}）` : "安装成功";
    return { ok: true, message };
  } catch (error) {
    const prefix = error instanceof InstallRefusal ? "" : "安装失败：";
    return { ok: false, message: `${prefix}${messageOf(error)}` };
  }
}
