import type { Project, Shot } from "../../../../shared/types/project.ts";
import { newChapter } from "../../../../shared/work/newChapter.ts";
import { daysAgo, hoursAgo } from "../frame/time.ts";
import { uid } from "../frame/uid.ts";
import { seedCharacters } from "./characters.ts";

const FIRST = "第1集 · 婚礼惊变";

export function seedDrama(): Project {
  return {
    id: "proj-niwang",
    kind: "short_drama",
    title: "逆袭之巅",
    premise: "落魄千金顾晚在婚礼上被当众换下，蛰伏三年后，她在直播镜头前逐一讨回公道。",
    target: { volumes: 1, chaptersPerVolume: 24, wordsPerChapter: 0, episodeMinutes: 2 },
    characters: seedCharacters(false),
    worldbook: [
      {
        id: uid("wb"),
        key: "陆氏地产",
        content: "陆霆骁的公司，资金链全靠顾晚父亲生前留下的一份信托担保维持。",
      },
    ],
    styleBible: {
      globalStyle: "竖屏快节奏，每三秒一个钩子，每集结尾必有反转。",
      cameraLanguage: "对峙用近景正反打，反转用急推，人物移动用手持跟拍。",
      artDirection: "顾晚一方用暖红与象牙白，陆家一方用冷蓝与金属灰。",
    },
    volumes: [
      {
        id: "dvol-1",
        title: "第一季",
        order: 1,
        premise: "婚礼受辱 → 三年布局 → 直播清算",
        chapters: [
          newChapter({
            id: "dchap-1",
            title: FIRST,
            order: 1,
            status: "drafted",
            synopsis: "婚礼当天新郎当众换新娘，顾晚放出第一份证据。",
            beats: ["顾晚独自走向教堂", "宾客当面冷嘲热讽", "新郎宣布更换新娘", "顾晚当众放出证据"],
            content: `【${FIRST}】\n\n场1 教堂正门 · 日 · 外\n……（完整剧本约 1200 字）`,
            summary: "陆霆骁在婚礼上换下顾晚，顾晚当着直播镜头放出第一份证据。",
            wordCount: 1180,
            scenes: [
              {
                id: "sc-1",
                order: 1,
                title: "教堂正门",
                location: "教堂 · 日 · 外",
                timeOfDay: "日",
                synopsis: "顾晚独自到场，宾客侧目",
                characterIds: ["char-guwan"],
              },
              {
                id: "sc-2",
                order: 2,
                title: "婚礼大厅",
                location: "教堂 · 日 · 内",
                timeOfDay: "日",
                synopsis: "换新娘的宣布与顾晚的反击",
                characterIds: ["char-guwan", "char-luting"],
              },
            ],
            shots: firstShots(),
          }),
          newChapter({
            id: "dchap-2",
            title: "第2集 · 三年之约",
            order: 2,
            synopsis: "顾晚立下三年之约，在阁楼里开始布局。",
          }),
        ],
      },
    ],
    continuity: [
      {
        id: uid("ct"),
        type: "foreshadow",
        chapterRef: FIRST,
        description: "暗中资助顾晚的投资人究竟是谁",
        status: "open",
      },
      {
        id: uid("ct"),
        type: "event",
        chapterRef: FIRST,
        description: "第一份证据已经在直播中放出",
        status: "resolved",
        resolvedAt: FIRST,
      },
    ],
    artifacts: [],
    createdAt: daysAgo(6),
    updatedAt: hoursAgo(20),
  };
}

function firstShots(): Shot[] {
  const shots: Omit<Shot, "id" | "order" | "mediaType">[] = [
    {
      sceneId: "sc-1",
      shotSize: "FS",
      cameraMovement: "dolly-in",
      durationSec: 4,
      characterIds: ["char-guwan"],
      actionSummary: "顾晚提着婚纱裙摆，独自走上教堂台阶。",
      dialogue: "（无台词，神情平静，指节发白）",
      visualPrompt: "bride walking alone up church steps, white gown, overcast daylight",
    },
    {
      sceneId: "sc-1",
      shotSize: "MCU",
      cameraMovement: "handheld",
      durationSec: 3,
      characterIds: [],
      actionSummary: "两名宾客掩着嘴，斜眼打量她。",
      dialogue: "宾客：顾家都破产了，她还真敢来。",
      visualPrompt: "two wedding guests whispering behind hands, sneering, shallow focus",
    },
    {
      sceneId: "sc-2",
      shotSize: "WS",
      cameraMovement: "crane",
      durationSec: 4,
      characterIds: [],
      actionSummary: "镜头自穹顶缓缓降下，满堂宾客起立。",
      dialogue: "司仪：有请今天的新娘——",
      visualPrompt: "grand church interior from above, guests standing, warm candle light",
    },
    {
      sceneId: "sc-2",
      shotSize: "CU",
      cameraMovement: "rack-focus",
      durationSec: 3,
      characterIds: ["char-luting"],
      actionSummary: "陆霆骁松开顾晚的手，牵起了另一个女人。",
      dialogue: "陆霆骁：新娘换人，婚礼照旧。",
      visualPrompt: "groom in dark suit turning away, cold expression, blurred bride behind",
    },
    {
      sceneId: "sc-2",
      shotSize: "ECU",
      cameraMovement: "static",
      durationSec: 3,
      characterIds: ["char-guwan"],
      actionSummary: "顾晚抬起眼，对着直播镜头笑了一下。",
      dialogue: "顾晚：好，那就请大家看看他的账。",
      visualPrompt: "extreme close-up of a bride's eyes, calm defiance, phone light reflection",
    },
    {
      sceneId: "sc-2",
      shotSize: "MS",
      cameraMovement: "zoom",
      durationSec: 4,
      characterIds: [],
      actionSummary: "大屏亮起账目，全场宾客猛然回头。",
      dialogue: "（全场倒吸一口凉气）",
      visualPrompt: "shocked wedding crowd turning to a giant screen, blue glow on faces",
    },
  ];
  return shots.map((shot, index) => ({
    id: uid("shot"),
    order: index + 1,
    mediaType: "live",
    ...shot,
  }));
}
