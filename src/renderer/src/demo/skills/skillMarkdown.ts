/*
 * Fills one fixed Markdown template from three fields of a skill. The description appears twice:
 * whole in the quote, and cut to 12 UTF-16 units in the line on automatic loading.
 */
import type { SkillManifest } from "../../../../shared/types/skills.ts";

/** What stands in a skill's SKILL.md. */
export function skillMarkdown({
  name,
  description,
  version,
}: Pick<SkillManifest, "name" | "description" | "version">): string {
  return `# ${name}

> ${description}

- **版本**：${version}
- **形态**：SKILL.md 指令集（Agent 自动装配）

## 使用场景

1. 在会话输入框输入 \`/${name}\` 直接唤起；
2. Agent 按需自动加载：当任务与「${description.slice(0, 12)}…」相关时触发。

## 工作流程

1. **理解意图** — 解析任务关键词与约束；
2. **装配上下文** — 注入相关规则与示例；
3. **执行产出** — 按规范输出结构化结果；
4. **自检** — 对照清单逐项验收。

## 输出规范

- 中文为主，标识符英文；
- 结构化段落 + 表格优先；
- 每次执行后给出「下一步建议」。
`;
}
