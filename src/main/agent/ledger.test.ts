import { expect, test } from "vitest";
import type { Chapter, ContinuityEntry, Project } from "../../shared/types/project.ts";
import { newProject } from "../services/projects/newProject.ts";
import { buildProjectBriefForChat } from "./context.ts";
import { buildDraftPrompt } from "./draft.ts";
import { ledgerNotes, newestStates, openForeshadows } from "./ledger.ts";
import { toCharacterCard, toContinuityEntry } from "./records.ts";
import { buildReviewUser } from "./review.ts";
import { chapterOf, volumeOf } from "./testBed.ts";

const PEOPLE = ["林晚", "苏尘", "周海", "陆沉", "沈青", "顾言", "江月", "秦川"];

/** The next chapter is without them. */
const OTHERS = ["白芷", "黄连", "青黛", "朱砂"];

const card = (name: string) => ({
  ...{ name, aliases: [], role: "supporting", profile: "人设", appearance: "", variations: [] },
  statusNotes: `${name}在城里`,
});

function bookOf(volumes: Project["volumes"], continuity: ContinuityEntry[]): Project {
  const book = newProject({ kind: "novel", title: "潮信", premise: "", target: {} });
  return { ...book, volumes, continuity };
}

const entry = (type: ContinuityEntry["type"], description: string, chapter: Chapter) =>
  toContinuityEntry({ type, description, status: "open" }, chapter);

test("after sixty chapters the newest state of everybody in the next one is told", () => {
  // Both volumes count their chapters from 1.
  const chapters = Array.from({ length: 60 }, (_, at) => {
    const order = (at % 30) + 1;
    return chapterOf(`c${at + 1}`, { order, title: `第${order}章`, summary: "摘".repeat(200) });
  });
  const next = chapterOf("c61", { order: 31, synopsis: `${PEOPLE.join("、")}重逢` });
  const volumes = [
    volumeOf("1", chapters.slice(0, 30)),
    volumeOf("2", [...chapters.slice(30), next], { order: 2, premise: OTHERS.join("、") }),
  ];
  const continuity = chapters.flatMap((chapter, at) => [
    entry("event", `第${at + 1}件大事，全城的人都在传说`, chapter),
    entry("foreshadow", `第${at + 1}封没有拆开的信`, chapter),
    // Each changes every twelve chapters.
    ...[...PEOPLE, ...OTHERS]
      .slice(at % 12, (at % 12) + 1)
      .map((name) =>
        entry("state", `${name}：第${Math.floor(at / 12) + 1}次改变，${"伤".repeat(90)}`, chapter),
      ),
  ]);
  const [second] = chapters.slice(1);
  if (!second) throw new Error("no chapter");
  // It was summed up once more today.
  continuity.push(
    entry("state", "苏尘：刚刚入城", second),
    entry("foreshadow", "刚刚补记的信", second),
  );
  const book = {
    ...bookOf(volumes, continuity),
    characters: PEOPLE.map(card).map(toCharacterCard),
  };
  const [, volume] = volumes;
  if (!volume) throw new Error("no volume");

  const { system } = buildDraftPrompt(book, volume, next, undefined);
  const review = buildReviewUser(book, volume, next);
  for (const prompt of [system, review]) {
    for (const name of PEOPLE) {
      expect(prompt).toContain(`${name}：第5次改变`);
      // The card's own state is older.
      expect(prompt).not.toContain(`${name}在城里`);
    }
    expect(prompt).not.toContain("刚刚入城");
  }
  expect(openForeshadows(book, 30)).toEqual([expect.stringContaining("第60封")]);
  expect(buildProjectBriefForChat(book)).toMatch(/待回收伏笔 \d+ 条，如：.*第60封/);
});

test("what doesn't fit is chosen for the chapter, and a chapter that is gone is silent", () => {
  const [a, b, here, later] = ["a", "b", "here", "later"].map((id, at) =>
    chapterOf(id, { order: at + 1, synopsis: id === "here" ? "阿澜走进祠堂" : "" }),
  );
  if (!a || !b || !here || !later) throw new Error("no chapter");
  const volume = volumeOf("v", [a, b, here, later]);
  const { chapterId: _, ...withoutId } = entry("event", "按标题认出的大潮", b);
  const book = {
    ...bookOf(
      [volume],
      [
        withoutId,
        entry("state", "阿澜：后来的事", later),
        entry("state", "阿澜：伤好了", b),
        entry("state", "阿澜：有了船", b),
        entry("state", "阿澜：受伤", a),
        entry("state", "船长：出海", a),
        entry("event", "祠堂起火", a),
        entry("event", "删去的一章", chapterOf("gone")),
      ],
    ),
    worldbook: [{ id: "w", key: "祠堂", content: "" }],
  };
  const told = (room: number) =>
    ledgerNotes(book, here, volume, room).entries.map((line) => line.replace(/^.+] |（.+/g, ""));
  const best = ["阿澜：有了船", "阿澜：伤好了", "祠堂起火", "按标题认出的大潮", "船长：出海"];
  expect(told(120)).toEqual(best);
  expect(told(1000)).toEqual(expect.arrayContaining([...best, "阿澜：受伤"]));
  expect(told(1000)).not.toContain("阿澜：后来的事");
});

test("who is named without the family name is that person, but a family is nobody", () => {
  const [a, b] = ["a", "b"].map((id, at) => chapterOf(id, { order: at + 1 }));
  if (!a || !b) throw new Error("no chapter");
  const states = ["顾长风：重伤", "沈家老太太：卧床"].map((told) => entry("state", told, a));
  const later = ["长风：病逝", "沈家：败落"].map((told) => entry("state", told, b));
  const characters = ["顾长风", "沈家老太太"].map(card).map(toCharacterCard);
  const book = { ...bookOf([volumeOf("v", [a, b])], [...states, ...later]), characters };
  const told = newestStates(book, 1000).join("\n");
  expect(told).toMatch(/长风：病逝.*老太太：卧床/s);
  expect(told).not.toContain("重伤");
});
