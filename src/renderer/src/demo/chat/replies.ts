import type { Session } from "../../../../shared/types/session.ts";
import { db } from "../frame/db.ts";
import { characterSample, outlineSample, shotSample, writingAdvice } from "./samples.ts";

/** The first one with a key word in the message answers it. */
const SAMPLES: { keywords: string[]; sample: (context: string) => string }[] = [
  { keywords: ["大纲", "outline"], sample: outlineSample },
  { keywords: ["分镜", "镜头"], sample: shotSample },
  { keywords: ["角色", "人设"], sample: characterSample },
];

export function makeChatReply(content: string, session: Session): string {
  const context = contextOf(session);
  if (content.startsWith("/")) return skillReply(content.slice(1), context);
  const found = SAMPLES.find(({ keywords }) => keywords.some((word) => content.includes(word)));
  return (found?.sample ?? writingAdvice)(context);
}

function contextOf({ projectId }: Session): string {
  const project = projectId && db.projects.find(({ id }) => id === projectId);
  return project ? `当前会话已绑定作品《${project.title}》` : "当前为自由会话，未绑定作品";
}

function skillReply(command: string, context: string): string {
  const [name = ""] = command.split(/\s/, 1);
  const input = command.slice(name.length).trim() || "（空）";
  return `### 已调用技能 \`${name}\`

> ${context}

技能上下文已注入本轮对话，以下是执行结果：

- **输入**：${input}
- **状态**：✅ 执行成功
- **产物**：结果已写入会话上下文，可以继续追问。

\`\`\`text
[skill] ${name} loaded · context budget 3.2k / 8k tokens
\`\`\``;
}
