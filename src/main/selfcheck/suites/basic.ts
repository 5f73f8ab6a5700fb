import { marketSearch, marketTop } from "../../services/market/publicMarket.ts";
import { listProjects } from "../../services/projects/projectList.ts";
import { createProject, getProject, updateChapter } from "../../services/projects/projects.ts";
import { createSession, listSessions } from "../../services/sessions/sessions.ts";
import { PROVIDER_PRESETS } from "../../services/settings/providerPresets.ts";
import { getSettings, getSettingsSync, setSettings } from "../../services/settings/settings.ts";
import { parseFrontmatter } from "../../services/skills/frontmatter.ts";
import { currentSkillsDir, listLocalSkillsSync } from "../../services/skills/skillsFolder.ts";
import { check, checkStep } from "../check.ts";
import { keepingSettings } from "../keepingSettings.ts";

const FRONTMATTER = "---\nname: ui-new\ndescription: UI 设计\nversion: 1.0.0\n---\n正文";
const PROJECT_TITLE = "冒烟测试作品";
const SESSION_TITLE = "冒烟会话";

/** Settings, skills, works, sessions and the public skill market. */
export async function basicSmoke(): Promise<void> {
  const { temperature, providers, skillsDir } = await getSettings();
  check(
    "settings.get",
    typeof temperature === "number",
    `providers=${providers.length} skillsDir=${skillsDir}`,
  );
  await keepingSettings(["theme"], async () => {
    setSettings({ theme: "dark" });
    check("settings.set", getSettingsSync().theme === "dark");
  });
  check("presets", PROVIDER_PRESETS.length >= 8, `${PROVIDER_PRESETS.length} 个官方预设`);

  const skills = listLocalSkillsSync();
  check(
    "skills.scan",
    Array.isArray(skills),
    `目录 ${currentSkillsDir()} 检出 ${skills.length} 个技能`,
  );
  const { name, version } = parseFrontmatter(FRONTMATTER);
  check("skills.frontmatter", name === "ui-new" && version === "1.0.0");

  const project = await projectChecks();
  await sessionChecks();

  await checkStep("market.search", async () => {
    const { hits } = await marketSearch({ keyword: "写作", pageSize: 3 });
    return [hits.length > 0, `写作 → ${hits.length} 条，如 ${hits[0]?.name ?? "无"}`];
  });
  await checkStep("market.top", async () => {
    const top = await marketTop();
    return [top.length > 0, `${top.length} 条榜单`];
  });
  check("projects.export-ready", JSON.stringify(project).length > 500, "可序列化");
}

async function projectChecks() {
  const before = (await listProjects()).length;
  const created = await createProject({
    kind: "novel",
    title: PROJECT_TITLE,
    premise: "一个用于验证服务层的短测试",
    target: { volumes: 1, chaptersPerVolume: 2, wordsPerChapter: 2000 },
  });
  check(
    "projects.create",
    created.volumes.length === 1 && created.volumes[0]?.chapters.length === 2,
  );
  const stored = await getProject(created.id);
  check("projects.get", stored?.title === PROJECT_TITLE);

  const chapterId = stored?.volumes[0]?.chapters[0]?.id ?? "";
  const patch = { content: "第一章测试正文。", status: "drafted" } as const;
  const project = await updateChapter(created.id, chapterId, patch);
  check("projects.updateChapter", project.volumes[0]?.chapters[0]?.wordCount === 8);
  check("projects.list", (await listProjects()).length === before + 1);
  return project;
}

async function sessionChecks(): Promise<void> {
  const before = (await listSessions()).length;
  const { id, title } = await createSession({ title: SESSION_TITLE });
  check("sessions.create", id !== "" && title === SESSION_TITLE);
  check("sessions.list", (await listSessions()).length === before + 1);
}
