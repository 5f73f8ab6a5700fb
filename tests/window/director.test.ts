/*
 * Works the 3D director page with mouse, wheel and keys and compares what it shows with what is
 * stored. The tests share one app and one work and run in order: the first places five keyframes,
 * which the later ones pick by label, move, rename and delete. Camera angles are read from the
 * stored scene through `api`, the time from the timeline on the page, so a test can tell a changed
 * view from a changed keyframe.
 */
import type { ElementHandle } from "puppeteer-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { DirectorScene } from "../../src/shared/types/workspace.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

const STAGE = "[aria-label^='3D 导演台取景器']";
const TRACK = "[aria-label=导演台时间轴]";
const PROMPT = "textarea[aria-label='画面 / 运镜提示词']";

let app: App;
let projectId = "";
const { press, sees } = handsOn(() => app.page);
beforeAll(async () => {
  app = await launchApp();
  projectId = await app.page.evaluate(async () => {
    const target = { volumes: 1, chaptersPerVolume: 1 };
    const fields = { kind: "short_drama", title: "纸灯渡", premise: "" } as const;
    return (await api.projects.create({ ...fields, target })).id;
  });
  await open("director");
});
afterAll(() => app?.close());

/**
 * Changes only the hash, so the page isn't loaded anew. The default id is worked out at each call
 * and thus is the one that `beforeAll` filled in.
 */
async function open(page: "director" | "canvas", id = projectId): Promise<void> {
  await app.page.evaluate((hash) => {
    location.hash = hash;
  }, `#/${page}/${id}`);
}

const pick = (label: string) => app.page.locator(`ol button[title="${label}"]`).click();
const stored = () =>
  app.page.evaluate(async (id) => (await api.projects.get(id))?.director, projectId) as Promise<
    DirectorScene | undefined
  >;
const azimuths = async () => (await stored())?.keyframes.map(({ camera }) => camera.azimuth);
const time = () => app.page.$eval(TRACK, (track) => Number(track.ariaValueNow));

/** From the middle of the element, a part of its width and pixels down. */
async function drag(selector: string, width: number, down = 0): Promise<void> {
  const element = (await app.page.waitForSelector(selector)) as ElementHandle;
  const box = await element.boundingBox();
  if (!box) throw new Error(`${selector} isn't shown`);
  const from = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  await app.page.mouse.move(from.x, from.y);
  await app.page.mouse.down();
  // In five steps, so that the page gets several moves, as from a hand.
  await app.page.mouse.move(from.x + box.width * width, from.y + down, { steps: 5 });
  await app.page.mouse.up();
}

test("five keyframes are placed with mouse and wheel, and saved", async () => {
  const { page } = app;
  await sees("暂无关键帧");
  for (const n of [1, 2, 3, 4, 5]) {
    await press("添加关键帧");
    // The new keyframe has to be the chosen one before the drag, or the movement would go to the
    // one before it.
    await sees(`镜头 ${n} / ${n}`);
    await drag(STAGE, 0.2, -20);
    await page.mouse.wheel({ deltaY: -100 });
  }
  await sees("已保存");
  const keyframes = (await stored())?.keyframes ?? [];
  expect(keyframes.map(({ label }) => label)).toEqual([1, 2, 3, 4, 5].map((n) => `镜头 ${n}`));
  // A set drops equal values, so 5 means that no two keyframes share an angle.
  expect(new Set(await azimuths()).size).toBe(5);
  const distances = keyframes.map(({ camera }) => camera.distance);
  // Each turn of the wheel brings the camera nearer, so the distances must already stand from far
  // to near.
  expect(distances).toEqual(distances.toSorted((a, b) => b - a));
  expect(distances[0]).toBeLessThan(8.5);
});

test("a keyframe shows the same picture in a smaller window", async () => {
  const { page } = app;
  /** Where the figures stand, in parts of the frame's width. */
  const picture = () =>
    page.$eval(STAGE, (stage) => {
      // Heights are divided by the width too, so one scale holds for both directions. Two decimals
      // leave room for rounding: 300 of 1000 pixels give "0.30" in any window size.
      const frame = stage.getBoundingClientRect();
      return [...stage.querySelectorAll("svg")].flatMap((figure) => {
        const { x, y, width } = figure.getBoundingClientRect();
        return [x - frame.x, y - frame.y, width].map((length) => (length / frame.width).toFixed(2));
      });
    });
  const before = await picture();
  await page.setViewport({ width: 1080, height: 700 });
  await expect.poll(picture).toEqual(before);
  // Null takes the set size away again, so the next tests have the window's own.
  await page.setViewport(null);
});

test("unsent prompts stay with their keyframes", async () => {
  const { page } = app;
  // The last keyframe added is still chosen, so this draft belongs to「镜头 5」. It must be absent
  // at「镜头 2」and back when 5 is picked again, where it is then sent.
  await page.locator(PROMPT).fill("灯影入墙");
  await pick("镜头 2");
  await expect.poll(() => page.$eval(PROMPT, (box) => (box as HTMLTextAreaElement).value)).toBe("");
  await pick("镜头 5");
  await press("生成方案");
  await sees("已把提示词写入「镜头 5」");
  await expect.poll(async () => (await stored())?.keyframes[4]?.prompt).toBe("灯影入墙");
});

test("playback changes no keyframe; a wheel turn stops it", async () => {
  const { page } = app;
  const before = await azimuths();
  await pick("镜头 1");
  await press("播放预览");
  await expect.poll(time).toBeGreaterThan(1);
  // The time has moved past 1 by now, so the preview is running while the stored angles are
  // compared.
  expect(await azimuths()).toEqual(before);

  const stage = (await page.$(STAGE)) as ElementHandle;
  await stage.hover();
  await page.mouse.wheel({ deltaY: 100 });
  // The button bears this label again once playback has stopped.
  await page.waitForSelector("[aria-label=播放预览]");
  const stoppedAt = await time();
  // What was on screen is the camera of the keyframe that the stage named.
  const changed = async () => (await azimuths())?.filter((azimuth, n) => azimuth !== before?.[n]);
  await expect.poll(changed).toHaveLength(1);
  expect(await time()).toBe(stoppedAt);
});

test("a keyframe chosen in the timeline takes the camera, and Ctrl+Z gives its own back", async () => {
  const { page } = app;
  const before = await azimuths();
  // Another keyframe is chosen first, so the click in the timeline really has to change the
  // choice.
  await pick("镜头 1");
  await page.locator(`${TRACK} > [title="镜头 4"]`).click({ offset: { x: 20, y: 20 } });
  await drag(STAGE, 0.3);
  await expect.poll(azimuths).not.toEqual(before);
  // Index 3 is「镜头 4」. With it taken out of both lists the rest must be equal, so the drag reached
  // no other keyframe.
  expect((await azimuths())?.toSpliced(3, 1)).toEqual(before?.toSpliced(3, 1));
  await page.keyboard.down("Control");
  await page.keyboard.press("z");
  await page.keyboard.up("Control");
  await expect.poll(azimuths).toEqual(before);
});

test("the timeline is scrubbed by mouse and keys", async () => {
  const before = await azimuths();
  // From the middle, 0.7 of the width ends at 1.2, beyond the right edge. The time stops at the
  // end of the track, 20, and one arrow key then takes off half a second.
  await drag(TRACK, 0.7);
  await expect.poll(time).toBe(20);
  await app.page.focus(TRACK);
  await app.page.keyboard.press("ArrowLeft");
  await expect.poll(time).toBe(19.5);
  expect(await azimuths()).toEqual(before);
});

test("a change is there on the canvas page's tab and after a restart", async () => {
  const { page } = app;
  await pick("镜头 3");
  // The page is changed right after the name is typed, so the new name has to reach the canvas tab
  // without a wait for saving.
  await page.locator("input[placeholder='例如：门外的月光']").fill("门外的月光");
  await open("canvas");
  await page.locator("::-p-xpath(//*[@role='tab'][contains(., '3D 导演台')])").click();
  await pick("门外的月光");
  await page.locator("input[placeholder='例如：门外的月光']").fill("渡口的月光");
  for (const label of ["渡口的月光", "镜头 4"]) {
    await page.locator(`ol button[title="${label}"]`).hover();
    await press(`删除 ${label}`);
  }
  await press("不用了");
  // The steps after this use helpers that read `app.page` at each call, not the `page` taken
  // before the restart.
  await app.restart();
  await open("director");
  await press("撤销");
  // This name was given on the canvas tab, so finding it shows that the second renaming outlasted
  // the restart as well.
  await pick("渡口的月光");
});

test("a work that is gone says so", async () => {
  // No work has this id, so the page has to say so instead of showing an empty stage.
  await open("director", "gone");
  await sees("作品不存在或已删除");
});
