/*
 * Checks that the skills section of the system prompt is left out when blank, whole at exactly
 * 2000 characters and cut with a mark at 2001.
 */
import { expect, test } from "vitest";
import { buildChatMessages } from "./chatPrompt.ts";
import { newMessage } from "./notes.ts";

test.each<[string, skillsText: string, section: string | undefined]>([
  ["no skills", " \n", undefined],
  ["skills within the budget", "技".repeat(2000), "技".repeat(2000)],
  ["skills beyond it", "技".repeat(2001), `${"技".repeat(2000)}…（截断）`],
])("the prompt cites %s", (_, skillsText, section) => {
  const [system] = buildChatMessages(newMessage("user", "问"), {
    history: [],
    project: null,
    skillsText,
  });
  // Without the heading the split has no second part, hence `undefined`.
  expect(system?.content.split("\n\n【已启用技能参考】\n")[1]).toBe(section);
});
