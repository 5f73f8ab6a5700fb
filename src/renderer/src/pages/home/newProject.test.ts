import { expect, test } from "vitest";
import { projectFromIdea } from "./newProject.ts";

test.each([
  ["把小说改成漫剧", "novel", 12],
  ["一个浪漫的雨夜", "comic_drama", 6],
  ["守灯人的名册", "short_drama", 6],
])("%s starts a %s", (idea, kind, chaptersPerVolume) => {
  expect(projectFromIdea(idea)).toEqual({
    kind,
    title: idea,
    premise: idea,
    target: { volumes: 1, chaptersPerVolume, wordsPerChapter: 2400, episodeMinutes: 2 },
  });
});

test("the title is the idea's beginning and never ends in half a character", () => {
  const idea = `${"雨".repeat(15)}🌧下了一夜`;
  expect(projectFromIdea(idea)).toMatchObject({ title: "雨".repeat(15), premise: idea });
});

test.each([
  ["长夜灯塔", "长夜灯塔"],
  ["《长夜灯塔》", "长夜灯塔"],
  ["第1集：灯塔熄了", "灯塔熄了"],
  ["《潮信》第一集 灯塔熄了", "潮信"],
  ["第1集", "第1集"],
])("a script that begins with %s becomes a drama, whatever is said in it", (first, title) => {
  const script = `${first}\v第1场 灯塔 夜\n沈砚：漫漫长夜，这本小说是谁写的？\n第2场 码头 日`;
  const premise = script.replace("\v", "\n");
  expect(projectFromIdea(script)).toMatchObject({ kind: "short_drama", title, premise });
});
