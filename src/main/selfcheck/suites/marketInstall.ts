import { existsSync } from "node:fs";
import { join } from "node:path";
import { marketInstall } from "../../services/market/marketInstall.ts";
import {
  currentSkillsDir,
  listLocalSkillsSync,
  SKILL_FILE,
} from "../../services/skills/skillsFolder.ts";
import { check, checkStep } from "../check.ts";
import { withTemporarySkills } from "../temporarySkills.ts";

const SLUG = "ui-new";
const PUBLISHER = "community";

/** Installs one skill of the public market, and once more in vain. */
export function marketInstallSmoke(): Promise<void> {
  return withTemporarySkills("tm-skills-", async () => {
    await checkStep("market.install", async () => {
      const { ok, message } = await marketInstall(SLUG, PUBLISHER);
      const isThere = existsSync(join(currentSkillsDir(), `@${PUBLISHER}`, SLUG, SKILL_FILE));
      const skill = listLocalSkillsSync().find(({ id }) => id === SLUG);
      return [
        ok && isThere && skill !== undefined,
        `${message}；SKILL.md=${isThere} name=${skill?.name ?? "(无)"}`,
      ];
    });
    const { ok, message } = await marketInstall(SLUG, PUBLISHER);
    check("market.install-dedupe", !ok && message.includes("已安装"), message);
  });
}
