import { storeLongReply } from "../window/storeLongReply.ts";
import { longestFrame } from "./longestFrame.ts";
import type { Row } from "./rows.ts";

let sessionId = "";

export const STORED_REPLY: Row = {
  title: "打开一条 500 万字的旧回复，最长的一帧（目标不超过 1000 毫秒）",
  once: true,
  async prepare(app) {
    sessionId = await storeLongReply(app);
  },
  async measure(app) {
    const { page } = app;
    const longest = await longestFrame(app, () =>
      page.evaluate(async (id) => {
        location.hash = `#/chat/${id}`;
        for (let shown = 0; shown < 60; ) {
          await new Promise(requestAnimationFrame);
          if (document.querySelector("main article")) shown += 1;
        }
      }, sessionId),
    );
    // The rows that follow start without it.
    await page.evaluate((id) => api.sessions.remove(id), sessionId);
    return longest;
  },
};
