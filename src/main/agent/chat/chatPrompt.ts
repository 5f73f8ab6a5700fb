/*
 * Builds the messages sent to the model for one question: a system prompt, the history as given,
 * then the question. The prompt is put together from sections joined by blank lines, and a section
 * with nothing to say is left out along with its heading.
 */
import { SKILL_LENGTH_READ } from "../../../shared/longSkill.ts";
import { cutText } from "../../../shared/text.ts";
import type { Project } from "../../../shared/types/project.ts";
import type { ChatMessage } from "../../../shared/types/session.ts";
import type { LlmMessage } from "../../services/models/llm.ts";
import { buildProjectBriefForChat } from "../context.ts";
import { projectFactSheet } from "../prompts/dispatcher.ts";

const PERSONA =
  "你是「砚羽 Inkwren」的创作助手，精通长篇小说/短剧/漫剧三体裁的创作方法论。回答简洁、可执行";
/** They need a work. */
const COMMANDS = "；用户可以用 /命令 触发创作流水线（输入 / 查看可用命令）";

export const HISTORY_MISSING =
  "这次没有附上更早的对话。用户要你接着它说，而你看不到时，请直接说明并请用户再发一次，不要猜测它的内容。";

/**
 * Counts the text of all enabled skills together, not each one.
 */
const SKILLS_BUDGET = 2000;

export interface ChatContext {
  /** What goes along of the chat before the new message. */
  history: LlmMessage[];
  /** There was more of it. */
  lacksHistory?: boolean;
  project: Project | null;
  /** One line for each enabled skill. */
  skillsText: string;
  /** The whole text of the skill that the message calls. */
  skillInUse?: string;
}

export function buildChatMessages(question: ChatMessage, context: ChatContext): LlmMessage[] {
  return [
    { role: "system", content: buildSystemPrompt(context) },
    ...context.history,
    { role: "user", content: question.content },
  ];
}

function buildSystemPrompt(context: ChatContext): string {
  const { project, skillsText, skillInUse, lacksHistory } = context;
  // The full stop is added here because the sentence ends after either the persona or the
  // commands.
  const sections = [`${PERSONA}${project ? COMMANDS : ""}。`];
  if (project) {
    sections.push(
      buildProjectBriefForChat(project),
      `【项目设定卡】\n${projectFactSheet(project)}`,
    );
  }
  if (skillsText.trim()) {
    sections.push(`【已启用技能参考】\n${withinBudget(skillsText, SKILLS_BUDGET)}`);
  }
  if (skillInUse) {
    sections.push(`【本次使用的技能】\n${withinBudget(skillInUse, SKILL_LENGTH_READ)}`);
  }
  // Comes last, after the skills, whose length is bounded.
  if (lacksHistory) sections.push(HISTORY_MISSING);
  return sections.join("\n\n");
}

function withinBudget(text: string, budget: number): string {
  // The mark comes on top of the budget: 2001 characters become 2000 and the mark, while 2000 pass
  // untouched.
  return text.length <= budget ? text : `${cutText(text, budget)}…（截断）`;
}
