/**
 * Chooses a fixed reply for a prompt, so that the mock model answers the same prompt the same way
 * each time. A marker in the messages names the kind of reply directly; failing that, the first
 * system message is searched for telltale words, and the kind found is looked up in a table of
 * ready texts. Whatever leads to no entry ends in the chat reply.
 */
export interface MockMessage {
  role: string;
  content: string;
}

/**
 * Tests fix its length at 161 characters, 132 of them Han, so a change of wording or of paragraph
 * breaks has to be carried over there.
 */
const DRAFT = [
  "祠堂的门被一脚踹开，冷风卷着雪灌了进来。苏尘跪在青石板上，额角的血，滴在族谱旁边。",
  "苏凌把测灵石丢到他面前，笑道：「废物，你连看门狗都不如。」满堂族人低着头，没有一个人出声。",
  "那滴血渗进石缝，烫得像火。苏尘听见第二声心跳，测灵石在他掌心里，碎成了粉末。",
  "他慢慢站起身，抹去脸上的血。雪还在落，祠堂里，再没有人敢抬头。",
].join("\n\n");

/**
 * Serves as the table's chat entry and as the last fallback. The streaming test counts on its 22
 * characters, sent as pieces of 8, 8 and 6.
 */
const CHAT = "好的，建议先确定题材与人设，再生成卷级大纲。";

/**
 * A Map and not a plain object, so that a marker such as "constructor" finds nothing instead of an
 * inherited property. Names must keep to lower-case letters and hyphens, the only characters that
 * the marker's pattern accepts. The structured replies are stored as JSON text, ready to be sent
 * as a message's content. Their details agree with one another: the shots refer to scenes 1 and 2,
 * and the scenes reply holds two.
 */
const REPLIES = new Map<string, string>([
  [
    "review",
    JSON.stringify({
      score: 82,
      dimensions: [
        { name: "情节推进", score: 84, comment: "推进清晰" },
        { name: "人设一致", score: 80, comment: "人设稳定" },
        { name: "文字质量", score: 83, comment: "行文流畅" },
        { name: "节奏与钩子", score: 81, comment: "章末有钩子" },
        { name: "题材爽点", score: 82, comment: "爽点达标" },
      ],
      issues: [],
      suggestion: "整体达标，可继续推进下一章。",
    }),
  ],
  [
    "outline",
    JSON.stringify({
      volumes: [
        { title: "第一卷·觉醒之夜", premise: "受尽欺辱的少年在祠堂觉醒血脉，夺回自己的名字。" },
        { title: "第二卷·宗门风云", premise: "少年拜入玄天宗，在明争暗斗里查清身世。" },
      ],
    }),
  ],
  [
    "characters",
    JSON.stringify({
      characters: [
        {
          name: "苏尘",
          role: "protagonist",
          profile: "隐忍坚韧的旁支少年",
          appearance: "黑发清瘦，旧青衫",
        },
        {
          name: "林晚",
          role: "supporting",
          profile: "外冷内热的药堂弟子",
          appearance: "素衣束发，腰悬药囊",
        },
      ],
    }),
  ],
  [
    "worldbook",
    JSON.stringify({
      entries: [
        { key: "玄天宗", content: "雄踞北境的第一宗门，每三年开山收徒一次。" },
        { key: "玄天血脉", content: "上古流传的血脉，觉醒者能听见灵石的心跳。" },
      ],
    }),
  ],
  [
    "volume-outline",
    JSON.stringify({
      chapters: [
        {
          title: "第1章 觉醒之夜",
          synopsis: "苏尘在祠堂受辱时觉醒血脉。",
          beats: ["受辱", "觉醒", "反击"],
        },
        {
          title: "第2章 初露锋芒",
          synopsis: "苏尘在族比中击败苏凌。",
          beats: ["挑衅", "对决", "扬名"],
        },
      ],
    }),
  ],
  ["chapter-draft", DRAFT],
  [
    "episode-scenes",
    JSON.stringify({
      scenes: [
        {
          title: "祠堂受辱",
          location: "家族祠堂",
          timeOfDay: "夜",
          synopsis: "苏尘当众被斥为废物。",
          characters: ["苏尘"],
        },
        {
          title: "石阶反击",
          location: "祠堂外石阶",
          timeOfDay: "夜",
          synopsis: "苏尘一招击退苏凌。",
          characters: ["苏尘", "苏凌"],
        },
      ],
    }),
  ],
  [
    "scene-shots",
    JSON.stringify({
      shots: [
        {
          scene: 1,
          shotSize: "CU",
          cameraMovement: "dolly-in",
          actionSummary: "苏尘抬起染血的脸",
          dialogue: "「废物？」",
          characters: ["苏尘"],
          visualPrompt: "close-up, bloodied young man, candlelight, ancestral hall",
          durationSec: 3,
        },
        {
          scene: 1,
          shotSize: "WS",
          cameraMovement: "static",
          actionSummary: "金光从祠堂中央炸开",
          dialogue: "旁白：血脉觉醒之日。",
          characters: ["苏尘"],
          visualPrompt: "wide shot, golden light burst, dark hall, falling snow",
          durationSec: 4,
        },
        {
          scene: 2,
          shotSize: "MS",
          cameraMovement: "tracking",
          actionSummary: "苏尘一步步走下石阶",
          dialogue: "「牙，我敲定了。」",
          characters: ["苏尘"],
          visualPrompt: "medium shot, tracking, stone steps, night snow",
          durationSec: 3,
        },
      ],
    }),
  ],
  [
    "summary",
    JSON.stringify({
      summary: "苏尘在祠堂受辱时觉醒血脉，当众震碎测灵石。",
      continuity: [
        { type: "foreshadow", description: "石缝里的第二声心跳", status: "open" },
        { type: "event", description: "测灵石碎成粉末", status: "open" },
      ],
    }),
  ],
  ["chat", CHAT],
]);

/** What gives a prompt away, in the order that settles prompts with several of them. */
const SIGNS: [sign: RegExp, kind: string][] = [
  [/"foreshadows"/, "summary"],
  [/"shots"/, "scene-shots"],
  [/"scenes"/, "episode-scenes"],
  [/"chapters"/, "volume-outline"],
  [/"volumes"/, "outline"],
  [/"characters"/, "characters"],
  [/"entries"/, "worldbook"],
  [/审校|评分维度/, "review"],
  [/正文|成稿/, "chapter-draft"],
];

/** The canned reply to a prompt. "SMOKE_KIND=…" in any message chooses one by name. */
export function decideReply(messages: MockMessage[]): string {
  // Joined by a line break, which the marker's pattern does not accept, so a name cannot run on
  // into the next message.
  const all = messages.map(({ content }) => content).join("\n");
  // Later system messages are not searched for signs. Without any, the empty text matches none of
  // them.
  const system = messages.find(({ role }) => role === "system")?.content ?? "";
  // A marker settles the matter even if its name is unknown; the signs are tried only when no
  // marker matches. "SMOKE_KIND=Outline" does not match because of its capital, so there the signs
  // decide. Among these the list's order counts, not the prompt's: a prompt with "shots" and then
  // "foreshadows" gives "summary".
  const kind =
    /SMOKE_KIND=([a-z-]+)/.exec(all)?.[1] ?? SIGNS.find(([sign]) => sign.test(system))?.[1];
  // Two cases end in the chat reply: no kind was found, or a marker named one that the table
  // lacks.
  return REPLIES.get(kind ?? "chat") ?? CHAT;
}
