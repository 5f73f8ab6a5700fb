/*
 * Measures an app whose data folder is full: the first lists after a start, other calls during a
 * chat turn, and the opening of a long conversation. The rows build on one another:
 * `writeSessions` leaves the conversations that the later rows name by id, and `connectModel` sets
 * up the model that answers the turn. The copies and conversations are written straight to disk,
 * and the first lists are read by a core started in this process while the app is down.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { startCore } from "../../src/main/core.ts";
import { headlessPlatform } from "../../src/main/platform/headless.ts";
import { startMockLlm } from "../../src/main/selfcheck/mockLlm.ts";
import type { Session } from "../../src/shared/types/session.ts";
import type { App } from "../window/launch.ts";
import { createProject } from "./createProject.ts";
import { longestFrame } from "./longestFrame.ts";
import type { Row } from "./rows.ts";

/**
 * Has to be the id that `yearOfSessions` gives its first conversation, the one with 500 messages.
 */
const LONG_CHAT = "会话-0";
const REPLY =
  "## 第一场　灯塔　夜\n\n雨是在后半夜停的。**沈砚**翻开名册。\n\n- 门被推开\n- 灯灭了\n\n".repeat(
    6,
  );

/** A year of conversations, 47 MB in all; the first has 500 messages. */
function yearOfSessions(): Session[] {
  // `n` counts hours, so each conversation is one hour newer than the one before.
  const time = (n: number) => new Date(Date.UTC(2026, 0, 1) + n * 3_600_000).toISOString();
  return Array.from({ length: 500 }, (_, n) => ({
    id: `会话-${n}`,
    title: `第${n}次会话`,
    projectId: null,
    createdAt: time(n),
    updatedAt: time(n),
    status: "idle",
    messages: Array.from({ length: n === 0 ? 500 : 190 }, (_, m) => ({
      id: `${n}-${m}`,
      role: m % 2 === 0 ? "user" : "assistant",
      content: m % 2 === 0 ? `第${m}问：把这一场写得更冷一些。` : `${m}\n\n${REPLY}`,
      createdAt: time(n),
    })),
  }));
}

async function writeSessions(app: App): Promise<void> {
  // With the app down, it can't write over the file, and the restart begins from the new one.
  await app.quit();
  const file = join(app.dataRoot, "data/sessions.json");
  writeFileSync(file, JSON.stringify(yearOfSessions(), null, 2));
  await app.restart();
}

async function connectModel({ page }: App): Promise<void> {
  const model = await startMockLlm({ reply: () => REPLY });
  // The server alone won't keep the process alive when the measuring is done.
  model.server.unref();
  await page.evaluate(async (baseUrl) => {
    const channel = { id: "year", label: "测量", baseUrl, apiKey: "key", models: ["m"] };
    await api.settings.set({
      providers: [{ ...channel, enabled: true, isCustom: true }],
      activeProviderId: "year",
      activeModel: "m",
    });
  }, model.baseUrl);
}

/**
 * After a start, by the core alone: the page would ask for the lists before anyone can measure. An empty
 * folder takes no time.
 */
function firstLists(...names: ("projects.list" | "sessions.briefs")[]): Row["measure"] {
  return async (app) => {
    await app.quit();
    const readLists = async () => {
      // A new core each time, on the app's own folder: nothing that an earlier one read is left in
      // memory. The app has to be down meanwhile, or two would work on the same files.
      const core = await startCore(headlessPlatform({ userDataDir: app.dataRoot }));
      const started = performance.now();
      // Asked all at once, so the time runs until the slowest answer is there.
      await Promise.all(names.map((name) => core.invoke(name)));
      const time = performance.now() - started;
      await core.quit();
      return time;
    };
    // The built program keeps its lists as another version does.
    await readLists();
    // The run before may have written the lists anew; this one starts with what that left in the
    // folder.
    const time = await readLists();
    await app.restart();
    return time;
  };
}

export const FIRST_LIST: Row = {
  title: "projects.list，200 部 300 KB 的作品，重启后第一次（目标 200）",
  async prepare(app) {
    const projects = join(app.dataRoot, "projects");
    const id = await createProject(app, 300_000);
    const text = readFileSync(join(projects, `${id}.json`), "utf8");
    // 199 copies beside the first. The id inside is exchanged too, so that it agrees with the name
    // of the file.
    for (let copy = 1; copy < 200; copy += 1) {
      const copyId = `${id}-${copy}`;
      writeFileSync(join(projects, `${copyId}.json`), text.replaceAll(id, copyId));
    }
  },
  measure: firstLists("projects.list"),
};

/** Beside the works that the rows before have made. */
export const FULL_FOLDER_ROWS: Row[] = [
  {
    title: "200 部作品和 47 MB 会话：重启后第一次读出最近列表（目标 300）",
    prepare: writeSessions,
    measure: firstLists("projects.list", "sessions.briefs"),
  },
  {
    title: "　对话一轮期间，另一个调用最长的等待（目标 15）",
    prepare: connectModel,
    measure: ({ page }) =>
      page.evaluate(async () => {
        // No end is set until the turn is over; then the calls go on for 1.5 seconds more. One
        // call follows another, so each wait is that of a single call.
        let end = Number.POSITIVE_INFINITY;
        const turn = api.sessions.chat({ sessionId: "会话-1", content: "继续" });
        // The file is written after the answer.
        turn.then(() => {
          end = performance.now() + 1500;
        });
        let longest = 0;
        while (performance.now() < end) {
          const asked = performance.now();
          await api.window.isMaximized();
          longest = Math.max(longest, performance.now() - asked);
        }
        return longest;
      }),
  },
  {
    title: "　打开 500 条消息的对话，最长的一帧（目标 50）",
    measure: (app) =>
      longestFrame(app, async () => {
        await app.page.evaluate((id) => {
          location.hash = `#/chat/${id}`;
        }, LONG_CHAT);
        await app.page.waitForFunction(
          () => document.querySelectorAll("main article").length === 500,
        );
        // Back home, so that a repeated measurement opens the conversation anew.
        await app.page.evaluate(() => {
          location.hash = "#/home";
        });
      }),
  },
];
