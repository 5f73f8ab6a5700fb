import { expect, test } from "vitest";
import type { Project } from "../../../../shared/types/project.ts";
import { newChapter } from "../../../../shared/work/newChapter.ts";
import { capcutDraftPreview, draftName } from "./draftPreview.ts";
import { capcutStatusMeta, hasWorked } from "./draftStatus.ts";

const work = (...chapters: { content?: string; durations?: unknown[]; madeFrom?: string }[]) =>
  ({
    volumes: [
      {
        chapters: chapters.map(({ content = "", durations = [], madeFrom }, order) =>
          newChapter({
            id: `c${order}`,
            title: "",
            order,
            content,
            madeFrom,
            shots: durations.map((durationSec) => ({ durationSec }) as never),
          }),
        ),
      },
    ],
  }) as unknown as Project;

test("a draft takes a text per shot and one per chapter of prose, with usable durations", () => {
  const project = work(
    { content: "很长的正文", durations: [0, -2, undefined, "很久", "6", 2.5] },
    { content: "　\n" },
    { content: "只有正文" },
  );
  expect(capcutDraftPreview(project)).toEqual({
    chapters: 3,
    shots: 6,
    outdated: [],
    texts: 7,
    candidates: 7,
    durationSec: 4 * 4 + 6 + 2.5 + 5,
    capped: false,
  });
  expect(capcutDraftPreview(null)).toMatchObject({ chapters: 0, candidates: 0, capped: false });
});

test("shots of an older script are told, but not scenes alone, of which the draft takes nothing", () => {
  const old = { madeFrom: "旧剧本" };
  const project = work({ durations: [1], ...old }, { durations: [1] }, { content: "新的", ...old });
  expect(capcutDraftPreview(project).outdated).toHaveLength(1);
  expect(capcutDraftPreview(project, { chapterId: "c1" }).outdated).toEqual([]);
});

test("a draft ends after sixty texts, and so does its duration", () => {
  const sixty = Array(60).fill(1);
  expect(capcutDraftPreview(work({ durations: sixty }))).toMatchObject({
    texts: 60,
    capped: false,
  });
  expect(capcutDraftPreview(work({ durations: [...sixty, 100] }))).toMatchObject({
    texts: 60,
    candidates: 61,
    durationSec: 60,
    capped: true,
  });
});

test("a chosen chapter and part are counted alone, and name the draft", () => {
  const project = { ...work({ durations: [9] }, { durations: Array(130).fill(1) }), title: "逆袭" };
  const choice = { chapterId: "c1", part: 3 };
  const preview = capcutDraftPreview(project, choice);
  expect(preview).toMatchObject({ chapters: 1, shots: 130, texts: 10, durationSec: 10 });
  expect(draftName(project, choice, preview.candidates)).toBe("逆袭 · 121–130");
  expect(draftName(project, {}, 131)).toBe("逆袭");
});

test("a status that the program doesn't know says so", () => {
  expect(capcutStatusMeta({ status: "exported" })).toEqual({ label: "已创建", tone: "success" });
  for (const status of [undefined, "toString"]) {
    expect(capcutStatusMeta({ status })).toEqual({ label: "未知", tone: "neutral" });
  }
});

test("a service is known to work once its newest draft was made, and not by another one's", () => {
  const made = (baseUrl: string) => ({ baseUrl, status: "exported" }) as const;
  const failed = (baseUrl: string) => ({ baseUrl, status: "error" }) as const;
  expect(hasWorked("a", [failed("b"), made("a"), failed("a")])).toBe(true);
  expect(hasWorked("a", [made("b"), failed("a"), made("a")])).toBe(false);
  expect(hasWorked("a", [made("b")])).toBe(false);
});
