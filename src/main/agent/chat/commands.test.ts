import { expect, test, vi } from "vitest";
import { cancelPipeline } from "../runPipeline.ts";
import { chapterOf, reloadChapter, startTestBed, storeProject, volumeOf } from "../testBed.ts";
import { startTestChat, type TestChat } from "./testChat.ts";

const TEXT = "少年推开山门，雪落了一夜。".repeat(8);

/** The notes of a chat once there are so many and its runs are over. */
async function notesOf(chat: TestChat, count: number): Promise<string[]> {
  return vi.waitFor(async () => {
    const { messages, status } = await chat.stored();
    const notes = messages.filter(({ role }) => role === "assistant").map(({ content }) => content);
    expect({ count: notes.length, status }).toEqual({ count, status: "idle" });
    return notes;
  }, 5000);
}

test("a command runs on the bound project and tells how it ended", async () => {
  const bed = await startTestBed(() => TEXT);
  const project = await storeProject("novel", { volumes: [volumeOf("v", [chapterOf("c")])] });
  const chat = await startTestChat(bed, project.id);

  expect(await chat.say("/DRAFT\u3000第一章，写得\n冷一些")).toEqual({ ok: true });

  const notes = await notesOf(chat, 2);
  expect(notes[0]).toBe(
    "已接收创作指令「chapter-draft」：第一章，写得 冷一些。\n进度将实时显示在下方；完成后结果会自动写回作品。",
  );
  expect(notes[1]).toMatch(/^✅ .+\n\n少年推开山门/);
  expect((await chat.stored()).messages[0]).toMatchObject({ role: "user", command: "/DRAFT" });
  expect(chat.asked[0]?.messages[0]?.content).toContain("第一章，写得\n冷一些");
  expect(reloadChapter(project, "c").content).toBe(TEXT);
  const events = chat.pushed("pipelineEvent");
  expect(events.at(-1)?.stage).toBe("done");
  expect(new Set(events.map(({ sessionId }) => sessionId))).toEqual(new Set([chat.id]));
  expect(chat.pushed("chatDone").map(({ message }) => message.content)).toEqual(notes);
});

test("a command that can't run says why", async () => {
  const bed = await startTestBed();
  const bound = await startTestChat(bed, (await storeProject("novel")).id);
  const orphan = await startTestChat(bed, "gone");
  const unbound = await startTestChat(bed);
  const cases: [chat: TestChat, text: string, lastNote: RegExp][] = [
    [bound, "/", /^未知命令「\/」。可用命令：\n\/outline 大纲｜/],
    [unbound, "/续写第二章", /^未知命令「\/续写第二章」。.+「工坊」/],
    [unbound, "/续写 第二章", /^「\/续写」要在作品里使用。.+「工坊」/],
    [orphan, "/大纲", /^指令无法执行：这个会话的作品已被删除/],
    [bound, "/拆场 第一章", /^❌ 长篇小说体裁不支持「episode-scenes」流水线。$/],
  ];
  for (const [chat, text, lastNote] of cases) {
    const before = (await chat.stored()).messages.length;
    await chat.say(text);
    await vi.waitFor(async () => {
      const { messages, status } = await chat.stored();
      expect(messages.slice(before).at(-1)?.content).toMatch(lastNote);
      expect(status).toBe("idle");
    });
  }
  expect(bed.asked).toEqual([]);
});

test("an idea that was asked for in the chat stands there whole", async () => {
  const idea = `${"方向一：守灯人等船。\n\n".repeat(60)}方向四：灯塔沉了。`;
  const bed = await startTestBed(() => idea);
  const chat = await startTestChat(bed, (await storeProject("novel")).id);
  await chat.say("/灵感 海边的故事");
  expect((await notesOf(chat, 2))[1]).toContain(`\n\n${idea}`);
});

test("a command sent again goes on where a failure ended it", async () => {
  const plan = (count: number) =>
    JSON.stringify({ chapters: Array(count).fill({ title: "潮", synopsis: "起" }) });
  const replies = [plan(20), { status: 402 }, plan(10)];
  const bed = await startTestBed(() => replies.shift());
  const target = { volumes: 1, chaptersPerVolume: 30, wordsPerChapter: 2500 };
  const project = await storeProject("novel", { target, volumes: [volumeOf("v", [])] });
  const chat = await startTestChat(bed, project.id);
  await chat.say("/卷提纲");
  expect((await notesOf(chat, 2))[1]).toContain("写到第 20 章停下了");
  await chat.say("/卷提纲");
  expect((await notesOf(chat, 4))[3]).toContain("已有提纲的 20 章原样留下");
  expect(bed.asked).toHaveLength(3);
});

test("a cancelled command leaves the chat idle", async () => {
  const bed = await startTestBed(() => {
    cancelPipeline(chat.pushed("pipelineEvent")[0]?.requestId ?? "");
    return TEXT;
  });
  const chat = await startTestChat(bed, (await storeProject("novel")).id);
  await chat.say("/灵感");
  expect((await notesOf(chat, 2))[1]).toBe("❌ 流水线已取消。");
});

test("planning a volume never replaces a text, not even one still being written", async () => {
  const bed = await startTestBed(({ messages }) =>
    messages[0]?.content.includes("逐章提纲") ? undefined : TEXT,
  );
  const project = await storeProject("novel", { volumes: [volumeOf("v", [chapterOf("c")])] });
  const chat = await startTestChat(bed, project.id);
  await Promise.all([chat.say("/写章"), chat.say("/卷提纲")]);
  expect((await notesOf(chat, 4)).at(-1)).toMatch(/^✅ .+已有正文的 1 章原样留下。/);
  expect(reloadChapter(project, "c").content).toBe(TEXT);
});

test("the next chapter asked for twice is two chapters", async () => {
  const bed = await startTestBed(() => TEXT);
  const volumes = [volumeOf("v", [chapterOf("c1"), chapterOf("c2", { order: 2 })])];
  const project = await storeProject("novel", { volumes });
  const chat = await startTestChat(bed, project.id);
  await Promise.all([chat.say("/续写 下一章"), chat.say("/续写 下一章")]);
  await notesOf(chat, 4);
  expect(["c1", "c2"].map((id) => reloadChapter(project, id).content)).toEqual([TEXT, TEXT]);
});

test("a command behind another run says that it waits", async () => {
  const bed = await startTestBed();
  const { id } = await storeProject("novel");
  const chat = await startTestChat(bed, id);
  const before = bed.run({ kind: "outline", projectId: id });
  await chat.say("/灵感");
  expect((await notesOf(chat, 2))[0]).toMatch(/排在后面。$/);
  await before;
});
