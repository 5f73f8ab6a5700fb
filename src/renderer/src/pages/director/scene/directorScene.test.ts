import { expect, test } from "vitest";
import { clampCamera, interpolateAzimuth } from "./camera.ts";
import { createDefaultDirectorScene, sanitizeDirectorScene } from "./directorScene.ts";
import { moveKeyframe, removeKeyframe } from "./keyframes.ts";
import { captionLabel, keyframeIndexAtTime, sampleDirector, stepTime } from "./timeline.ts";
import { formatSeconds } from "./timeText.ts";

const { keyframes } = createDefaultDirectorScene();
const [first, second, third] = keyframes.map(({ id }) => id) as [string, string, string];

test.each([
  [undefined, [26, 10, 8.5, 48]],
  [{ azimuth: -30, elevation: 120, distance: 1, fov: 200 }, [330, 89, 2, 100]],
  [{ azimuth: 725, elevation: -0.25, distance: "近", fov: Number.NaN }, [5, -0.2, 8.5, 48]],
  [{ azimuth: 359.96, elevation: 0.25 }, [360, 0.3, 8.5, 48]],
])("a camera of %o is brought into range", (stored, expected) => {
  expect(Object.values(clampCamera(stored))).toEqual(expected);
});

test.each([
  [350, 10, 0.5, 0],
  [10, 350, 0.5, 0],
  [10, 190, 0.25, 55],
  [190, 10, 0.25, 145],
  [360, 90, 0.5, 45],
])("from %d to %d degrees the camera takes the shorter arc", (from, to, t, expected) => {
  expect(interpolateAzimuth(from, to, t)).toBe(expected);
});

test.each([
  [-1, 0, 0, [32, 11, 9.5, 52]],
  [1, 0, 0.25, [29.2, 10.2, 9, 51.1]],
  [4, 1, 0, [14, 6, 6.2, 46]],
  [5.5, 1, 0.5, [358, 9.5, 5.3, 42]],
  [8.5, 2, 0.5, [342, 13, 4.4, 38]],
  [99, 2, 1, [342, 13, 4.4, 38]],
])("at %d s the camera is on its way", (time, keyframeIndex, progress, camera) => {
  const sample = sampleDirector(keyframes, time);
  expect(sample).toMatchObject({ keyframeIndex, progress });
  expect(Object.values(sample?.camera ?? {})).toEqual(camera);
});

test("the caption changes halfway, and a timeline without keyframes has none", () => {
  expect([1.9, 2, 9].map((time) => captionLabel(keyframes, time))).toEqual([
    "远景 · 门外微光",
    "中景 · 人物侧影",
    "近景 · 树影摇动",
  ]);
  expect([sampleDirector([], 1), keyframeIndexAtTime([], 1)]).toEqual([null, -1]);
  expect([stepTime(9.8, 10, 0.5), stepTime(0.2, 10, -0.5), stepTime(3, 0, 0.5)]).toEqual([
    10, 0, 0,
  ]);
});

test("times are written with the minute carried", () => {
  const times = [-3, Number.NaN, 5.4, 59.96, 65.25, 600];
  expect(times.map(formatSeconds)).toEqual([
    "00:00.0",
    "00:00.0",
    "00:05.4",
    "01:00.0",
    "01:05.3",
    "10:00.0",
  ]);
});

test("a stored scene is repaired, and a new work's stays without keyframes", () => {
  const project = { id: "p1", kind: "short_drama", title: " 纸灯渡 " } as const;
  expect(sanitizeDirectorScene({ keyframes: [], updatedAt: "then", newer: 1 }, project)).toEqual({
    name: "纸灯渡",
    environment: "雨夜 · 街巷 · 低饱和冷调",
    keyframes: [],
    updatedAt: "then",
    newer: 1,
  });
  const stored = [
    { id: "a", durationSec: 300, motion: "航拍", camera: { newer: 1 }, newer: 1 },
    { id: "a" },
    7,
    { id: "kf-3" },
  ];
  const repaired = sanitizeDirectorScene({ keyframes: stored }).keyframes;
  expect(repaired.map(({ id }) => id)).toEqual(["a", "a-2", "kf-3", "kf-3-4"]);
  expect(repaired[0]).toMatchObject({
    durationSec: 60,
    motion: "航拍",
    camera: { newer: 1 },
    newer: 1,
  });
  expect(repaired[2]).toMatchObject({
    label: "镜头 3",
    durationSec: 4,
    motion: "静止",
    prompt: "",
  });
  expect(sanitizeDirectorScene(undefined, project).keyframes[0]?.id).toBe("kf-p1-1");
});

test("a list that can't change stays the very same", () => {
  const order = moveKeyframe(keyframes, third, -1).map(({ id }) => id);
  expect(order).toEqual([first, third, second]);
  expect(removeKeyframe(keyframes, second)).toHaveLength(2);
  expect(moveKeyframe(keyframes, first, -1)).toBe(keyframes);
  expect(moveKeyframe(keyframes, third, 1)).toBe(keyframes);
  expect(moveKeyframe(keyframes, "gone", 1)).toBe(keyframes);
  expect(removeKeyframe(keyframes, "gone")).toBe(keyframes);
});
