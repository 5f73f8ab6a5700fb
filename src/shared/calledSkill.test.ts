import { expect, test } from "vitest";
import { calledSkill, skillCall } from "./calledSkill.ts";
import type { SkillManifest } from "./types/skills.ts";

const skill = (namespace: string, id: string, name: string, enabled = true) =>
  ({ namespace, id, name, enabled }) as SkillManifest;

test("each skill that the palette offers is the one that its message calls", () => {
  const skills = [
    skill("local", "续写", "续写"),
    skill("community", "续写", "续写"),
    skill("local", "poem", "诗"),
    skill("community", "poem", "诗", false),
    skill("local", "long", "诗 词"),
  ];
  const offered = skills.filter(({ enabled }) => enabled);
  const calls = offered.map((each) => skillCall(each, skills));
  expect(calls).toEqual(["/local/续写", "/community/续写", "/诗", "/诗 词"]);
  expect(calls.map((call) => calledSkill(`${call} 第二章`, skills))).toEqual(offered);
  expect(calledSkill("/诗词", skills)).toBeUndefined();
});
