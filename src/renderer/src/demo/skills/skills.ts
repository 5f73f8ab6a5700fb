/*
 * Plays the skill library and its market on top of db, with short waits before most answers. Local
 * skills and market skills are two separate lists; installing marks the market entry and adds a
 * matching local one. Changes to the local list are made by assigning a new array, which toggle
 * and uninstall also return. Installing and uninstalling announce skillsChanged once the list is
 * stored, while toggle only returns its result.
 */
import type { BridgeApi } from "../../../../shared/contract.ts";
import { skillKey } from "../../../../shared/skillKey.ts";
import type { SkillManifest, SkillSearchHit } from "../../../../shared/types/skills.ts";
import { db } from "../frame/db.ts";
import { pushTo } from "../frame/push.ts";
import { wait, waitAbout } from "../frame/time.ts";
import { installedSkill } from "../seeds/localSkills.ts";
import type { DemoMarketSkill } from "../seeds/marketSkills.ts";
import { skillMarkdown } from "./skillMarkdown.ts";

const TOP_LENGTH = 6;

type Order = (a: DemoMarketSkill, b: DemoMarketSkill) => number;

/**
 * A positive result puts b first, so the larger download count leads.
 */
const mostLoaded: Order = (a, b) => b.downloads - a.downloads;

/** By the market's name of the order; any other name means the most loaded first. */
const ORDERS: Partial<Record<string, Order>> = {
  // Compares the dates as text with b first, so the greater string leads; that means newest first
  // as long as the text sorts like time.
  new: (a, b) => b.updatedAt.localeCompare(a.updatedAt),
  name: (a, b) => a.name.localeCompare(b.name, "zh"),
};

export const skills: BridgeApi["skills"] = {
  async listLocal() {
    await wait(120);
    return db.localSkills;
  },
  // Copies the entry that is meant and keeps the others as they are. An unknown id changes nothing
  // and still gets the list back.
  async toggle(id, enabled) {
    const changed = db.localSkills.map((skill) =>
      isMeant(skill, id) ? { ...skill, enabled } : skill,
    );
    db.localSkills = changed;
    return changed;
  },
  // An id that matches nothing yields a readable page, not an error.
  async readSkill(id) {
    const skill = db.localSkills.find((candidate) => isMeant(candidate, id));
    return { skillMd: skill ? skillMarkdown(skill) : "# 未找到技能\n\n该技能可能已被卸载。" };
  },
  async uninstall(id) {
    const left = db.localSkills.filter((skill) => !isMeant(skill, id));
    db.localSkills = left;
    // Sent after the assignment, so a listener that reads the list again no longer finds the
    // skill.
    pushTo("skillsChanged", undefined);
    return left;
  },
  // An empty category, "全部" and an empty keyword each let every skill pass. The filters make a new
  // array, so the sort does not reorder the list in db.
  async marketSearch({ keyword = "", category, sortBy = "" } = {}) {
    await waitAbout(220, 260);
    const wanted = keyword.trim().toLowerCase();
    const hits = db.marketSkills
      .filter((skill) => !category || category === "全部" || skill.category === category)
      .filter((skill) => wordsOf(skill).includes(wanted))
      .sort(ORDERS[sortBy] ?? mostLoaded)
      .map(hitOf);
    return { hits, total: hits.length, hasMore: false };
  },
  async marketTop() {
    await wait(160);
    return db.marketSkills.sort(mostLoaded).slice(0, TOP_LENGTH).map(hitOf);
  },
  // The namespace narrows the search only when it is given; otherwise the first skill with the
  // slug is taken.
  async marketDetail(slug, namespace) {
    const skill = db.marketSkills.find(
      (candidate) => candidate.slug === slug && (!namespace || candidate.namespace === namespace),
    );
    return skill ? { ...skill, readme: skillMarkdown(skill) } : null;
  },
  async marketInstall({ slug }) {
    await waitAbout(900, 600);
    const { marketSkills } = db;
    const skill = marketSkills.find((candidate) => candidate.slug === slug);
    if (!skill) return { ok: false, message: "技能不存在" };
    const { name, namespace, description, version } = skill;
    // Both refusals come before the first write, so a failed install leaves the two lists
    // untouched.
    if (skill.installed) return { ok: false, message: `「${name}」已安装，请勿重复安装。` };
    skill.installed = true;
    // The marked entry belongs to the list read above, so assigning that list hands the mark to db
    // as well.
    db.marketSkills = marketSkills;
    const installed = installedSkill({ id: slug, namespace, name, description, version });
    db.localSkills = [...db.localSkills, installed];
    pushTo("skillsChanged", undefined);
    return { ok: true, message: `「${name}」安装成功，已同步到本地技能库。` };
  },
};

/** The pages name a skill as "namespace/id". */
function isMeant(skill: SkillManifest, id: string): boolean {
  // Accepts the full key as well as the bare id.
  return skillKey(skill) === id || skill.id === id;
}

/**
 * Lower case to match the keyword, which marketSearch lowers too. Tags count as searchable words.
 */
function wordsOf({ name, description, namespace, tags }: DemoMarketSkill): string {
  return [name, description, namespace, ...tags].join(" ").toLowerCase();
}

function hitOf(skill: DemoMarketSkill): SkillSearchHit {
  const { name, namespace, slug, description, version, installed } = skill;
  const fullName = `@${namespace.replace("@", "")}/${slug}`;
  return { name, namespace, fullName, description, version, installed };
}
