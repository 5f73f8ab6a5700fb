/*
 * Plays a camera move in the 3D page and answers its longest frame in milliseconds. `prepare`
 * stores a scene of two keyframes and waits until the play button can be pressed; `measure` starts
 * playback and watches the frames from inside the page.
 */
import type { Row } from "./rows.ts";

/** A wide turn around the scene and near to it, for as long as is measured. */
export const DIRECTOR_PLAYBACK: Row = {
  title: "3D 导演台播放 5 秒，最长的一帧（目标不超过 20）",
  async prepare({ page }) {
    await page.evaluate(async () => {
      const fields = { kind: "short_drama", title: "测量", premise: "", target: {} } as const;
      const { id } = await api.projects.create(fields);
      const shot = { label: "镜头", prompt: "", durationSec: 5, motion: "环绕" };
      const keyframes = [
        { ...shot, id: "far", camera: { azimuth: 20, elevation: 10, distance: 12, fov: 60 } },
        { ...shot, id: "near", camera: { azimuth: 190, elevation: 30, distance: 3, fov: 30 } },
      ];
      const scene = { name: "测量", environment: "夜", keyframes, updatedAt: "" };
      await api.projects.update(id, { director: scene });
      location.hash = `#/director/${id}`;
    });
    await page.waitForSelector("[aria-label=播放预览]:enabled");
  },
  async measure({ page }) {
    await page.click("ol button");
    await page.click("[aria-label=播放预览]");
    // The pause button is the sign that playback runs; the five seconds start after it has
    // appeared.
    await page.waitForSelector("[aria-label=暂停预览]");
    const longest = await page.evaluate(async () => {
      const end = performance.now() + 5000;
      let before = await new Promise(requestAnimationFrame);
      let worst = 0;
      // The stamps and `performance.now()` share one clock, so they can be compared. A frame that
      // begins before the end is counted whole.
      while (before < end) {
        const now = await new Promise(requestAnimationFrame);
        worst = Math.max(worst, now - before);
        before = now;
      }
      return worst;
    });
    await page.click("[aria-label=暂停预览]");
    return longest;
  },
};
