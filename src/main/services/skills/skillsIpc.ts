/*
 * Offers the skill and market functions as the "skills" commands, such as "skills.toggle".
 */
import { handle } from "../../base/handlers.ts";
import { marketInstall } from "../market/marketInstall.ts";
import { marketDetail, marketSearch, marketTop } from "../market/publicMarket.ts";
import { listLocalSkillsSync, readSkillMd, toggleSkill, uninstallSkill } from "./skillsFolder.ts";
import { ensureSkillsWatcher } from "./skillsWatcher.ts";

export function registerSkillsIpc(): void {
  handle("skills", {
    listLocal: listLocalSkillsSync,
    readSkill: readSkillMd,
    toggle: toggleSkill,
    uninstall: uninstallSkill,
    marketSearch,
    marketTop,
    marketDetail,
    // The command brings one object, while the function takes the slug first and then the
    // namespace.
    marketInstall: ({ slug, namespace }) => marketInstall(slug, namespace),
  });
  // Does nothing while the skills folder doesn't exist.
  ensureSkillsWatcher();
}
