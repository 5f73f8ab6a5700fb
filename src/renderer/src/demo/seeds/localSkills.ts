import type { SkillManifest } from "../../../../shared/types/skills.ts";
import { DEMO_SKILLS_DIR } from "../frame/storedSettings.ts";
import { PERSONAL_NAMESPACE } from "./marketSkills.ts";

const BUILTIN_DIR = "C:\\Program Files\\Inkwren\\builtin";

export function seedLocalSkills(): SkillManifest[] {
  return [
    installedSkill({
      id: "ui-new",
      namespace: PERSONAL_NAMESPACE,
      version: "1.4.0",
      description: "专业级界面生成与打磨，让页面从能用走到好看",
    }),
    installedSkill({
      id: "drama-storyboard",
      namespace: "@pro",
      name: "短剧分镜快手",
      version: "2.1.3",
      description: "输入剧情梗概，输出场次表、镜头表与生图提示词",
    }),
    installedSkill({
      id: "hot-writer",
      namespace: "@pro",
      name: "热点写作雷达",
      version: "1.8.0",
      description: "从实时热点里挑选题，整理成可以直接发布的写作素材包",
    }),
    skill({ id: "office", version: "3.0.0", description: "读取与编写常见的办公文档" }),
    skill({
      id: "quant-research",
      version: "0.9.5",
      enabled: false,
      description: "量化策略实验室（停用状态示例）",
    }),
  ];
}

type SkillFields = Partial<SkillManifest> & Pick<SkillManifest, "id">;

function skill(fields: SkillFields): SkillManifest {
  return {
    namespace: "builtin",
    name: fields.id,
    description: "",
    version: "1.0.0",
    source: "builtin",
    path: `${BUILTIN_DIR}\\${fields.id}`,
    enabled: true,
    raw: {},
    ...fields,
  };
}

/** A skill as an installation leaves it. */
export function installedSkill(fields: SkillFields & { namespace: string }): SkillManifest {
  const path = [DEMO_SKILLS_DIR, fields.namespace, fields.id].join("\\");
  return skill({ source: "installed", path, ...fields });
}
