import type { Session } from "../../../../shared/types/session.ts";
import { daysAgo, hoursAgo } from "../frame/time.ts";
import { uid } from "../frame/uid.ts";

const OUTLINE_REPLY = `## 第一卷情绪曲线

**整体符合，爆点还可以提前半章。**

- 第一章 · 废柴与剑冢（压 → 小扬）：受辱之后，剑冢苏醒
- 第二章 · 剑冢夜话（压）：黑袍人揭开旧伤
- 第三章 · 内门试炼（爆）：第一次人前拔剑

**三条建议**

1. 羞辱落到一件具体的信物上。
2. 第三章开场直接进擂台。
3. 台账里还开着两处伏笔：胎记的来历和半枚令牌，第三章至少推进其中一处。`;

const HOOK_REPLY = `**先给结果，再给原因：第一秒就让观众看见她跪在雪里。**

- 0–1 秒：ECU 冻得发紫的膝盖，雪没过裙角，只留风声。
- 1–3 秒：MCU 顾晚抬头，睫毛上结着霜，门在她面前关上。

> 经验：闪回的前三秒不解释，只抛出一个让人想问「为什么」的画面，答案留到第八秒之后。`;

const IDEAS_REPLY = `**短剧第一集十大名场面**

1\\. 婚礼换新娘　2. 寿宴验亲子　3. 雪夜逐出门　4. 拍卖会打脸　5. 病房签离婚
6\\. 董事会夺权　7. 直播间反杀　8. 葬礼现真身　9. 校庆亮身份　10. 机场认错人

**挑一个告诉我，我接着把它写成有三场戏的完整第一集。**`;

export function seedSessions(): Session[] {
  return [
    session({
      id: "sess-dagang",
      title: "玄天宗 · 大纲打磨",
      projectId: "proj-xuantian",
      createdAt: daysAgo(2),
      updatedAt: hoursAgo(2),
      saidAt: hoursAgo(6),
      question: "第一卷的大纲，现在符合风格圣经里「压—小扬—压—爆」的情绪曲线吗？",
      reply: OUTLINE_REPLY,
    }),
    session({
      id: "sess-fenjing",
      title: "《逆袭之巅》第3集分镜",
      projectId: "proj-niwang",
      createdAt: daysAgo(1),
      updatedAt: hoursAgo(26),
      saidAt: hoursAgo(26),
      question: "第3集的闪回开场，前三秒要怎么才能留住观众？",
      reply: HOOK_REPLY,
    }),
    session({
      id: "sess-free",
      title: "灵感速记 · 自由对话",
      projectId: null,
      createdAt: hoursAgo(30),
      updatedAt: hoursAgo(30),
      saidAt: hoursAgo(32),
      question: "请给我列十个短剧第一集的经典名场面，开头越抓人越好。",
      command: "/灵感引擎",
      reply: IDEAS_REPLY,
    }),
  ];
}

interface Talk extends Omit<Session, "status" | "messages"> {
  saidAt: string;
  question: string;
  command?: string;
  reply: string;
}

function session({ saidAt, question, command, reply, ...fields }: Talk): Session {
  return {
    ...fields,
    status: "idle",
    messages: [
      {
        id: uid("msg"),
        role: "user",
        content: question,
        createdAt: saidAt,
        ...(command && { command }),
      },
      { id: uid("msg"), role: "assistant", content: reply, createdAt: saidAt },
    ],
  };
}
