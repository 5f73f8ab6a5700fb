import {
  charactersMaterial,
  ideaMaterial,
  outlineMaterial,
  scenesMaterial,
  shotsMaterial,
  volumeMaterial,
  worldbookMaterial,
} from "./material.ts";
import {
  chapterHeading,
  episodeMinutes,
  IN_A_MINUTE,
  instructionSlot,
  jsonSystemText,
  KIND_ROLE,
  KIND_UNIT,
  systemText,
  withMemory,
} from "./shared.ts";
import type { PromptContext, PromptPair } from "./types.ts";

const ROLE = KIND_ROLE.short_drama;

const PACING_RULES = [
  "节奏铁律：每 30 秒（约 80-120 字台词）必须出现一次反转、冲突升级或情绪爆点；",
  "台词口语化、短句化，单句不超过 20 字为主；禁止书面腔和长独白；",
  "情绪浓度优先：打脸、羞辱、亮身份、翻盘等爽点前置，铺垫压缩到最少；",
  "每集结尾必留钩子（危机 / 反转 / 身份将揭），让观众必须点下一集。",
] as const;

export function outlinePrompt({ project, instruction, count }: PromptContext): PromptPair {
  return {
    system: jsonSystemText(
      [
        ROLE,
        "",
        "任务：为一部竖屏短剧规划整体分季大纲。",
        "要求：",
        `- 恰好 ${count ?? project.target.volumes} 季，每季一个核心对抗（新的对手/更大的阴谋），季与季之间局面升级；`,
        "- premise 字段写 150-300 字：本季主线冲突、关键爽点节点（打脸/反转/身份揭示）、季末大钩子；",
        "- 核心冲突要「接地气+强冲击」：身份错位、隐忍复仇、豪门恩怨、扮猪吃虎等经市场验证的引擎；",
        "- 严格围绕核心设定，不要发明与设定冲突的人物关系。",
        instructionSlot(instruction),
      ],
      '{"volumes":[{"title":"季名","premise":"本季梗概150-300字"}]}',
    ),
    user: outlineMaterial(project),
  };
}

export function charactersPrompt({ project, instruction }: PromptContext): PromptPair {
  return {
    system: jsonSystemText(
      [
        ROLE,
        "",
        "任务：从核心设定与大纲中提取短剧角色卡。",
        "要求：",
        "- 竖屏短剧人物精简：主角、对手戏核心人物、主要反派，合计 3-8 人；",
        "- profile 必须写清「人物弧线」和「情绪爆点担当」（谁负责打脸/谁负责被恨/谁负责磕糖）；",
        "- 说话风格是重点：写台词的口吻、句长、语气词习惯（短剧靠台词立人设）；",
        "- appearance 是选角级的视觉描述（年龄段、气质、衣着基调），竖屏近景为主；",
        "- variations 至少 1 个；关键角色建议 2-3 个（日常/高光名场面/落魄等）；",
        "- role 只能取 protagonist / supporting / antagonist / extra。",
        instructionSlot(instruction),
      ],
      '{"characters":[{"name":"姓名","aliases":["别称"],"role":"protagonist","profile":"性格/背景/动机/说话风格","appearance":"外貌视觉描述","variations":[{"label":"日常","description":"造型描述"}],"statusNotes":"初始状态"}]}',
    ),
    user: charactersMaterial(project),
  };
}

export function worldbookPrompt({ project, instruction }: PromptContext): PromptPair {
  return {
    system: jsonSystemText(
      [
        ROLE,
        "",
        "任务：建立短剧世界观词条（worldbook）。",
        "要求：",
        "- 盘点：家族/公司/组织、关键身份与秘密、规矩与约束（婚约、遗嘱、赌约）、时间线节点；",
        "- 每条 content 50-150 字：是什么、约束谁、与主线的勾连、何时揭示给观众；",
        "- 数量 6-15 条，按剧情权重排序；",
        "- 短剧世界观要服务冲突：每条设定都应该在未来某集变成「炸点」。",
        instructionSlot(instruction),
      ],
      '{"entries":[{"key":"词条名","content":"释义50-150字"}]}',
    ),
    user: worldbookMaterial(project),
  };
}

export function volumeOutlinePrompt({
  project,
  volume,
  instruction,
  count,
}: PromptContext): PromptPair {
  if (!volume) throw new Error("volume-outline 需要 targetId 指向一个卷（季）");
  return {
    system: jsonSystemText(
      [
        ROLE,
        "",
        `任务：为《${project.title}》的${KIND_UNIT.short_drama.volume}「${volume.title}」规划逐集提纲。`,
        ...PACING_RULES,
        "要求：",
        `- 恰好 ${count ?? project.target.chaptersPerVolume} 集；每集 beats 3-6 个场次概要（场=同一地点连续的一段戏），形如「酒店套房-对峙：女主亮出 DNA 报告，婆婆当众社死」；`,
        "- 每集 synopsis 一两句话写清「本集爆点 + 集尾钩子」；",
        "- 集集咬合：本集钩子就是下集开场，不换挡不注水；",
        "- 关键爽点标注在 beats 里（如「爆点：身份反杀」），便于后续拆场。",
        instructionSlot(instruction),
      ],
      '{"chapters":[{"title":"集标题（不带序号）","synopsis":"本集梗概+钩子","beats":["场次概要1：地点-事件","场次概要2"]}]}',
    ),
    user: volumeMaterial(project, volume),
  };
}

export function chapterDraftPrompt({
  project,
  volume,
  chapter,
  memory,
  instruction,
}: PromptContext): PromptPair {
  if (!chapter || !volume) throw new Error("chapter-draft 需要 targetId 指向一个章节（集）");
  const minutes = episodeMinutes(project.target);
  const lengthBy = (inAMinute: number) => Math.round(inAMinute * minutes);
  const [beat, speech, emotion, hook] = PACING_RULES;
  const base = systemText([
    ROLE,
    "",
    `现在为《${project.title}》撰写单集完整剧本。硬性要求：`,
    "1. 标准剧本格式，逐场推进：每场以「第X场 地点·日/夜·内外景」起头，场内含动作指示（△开头）与台词（角色名：台词）；",
    `2. 本集成片时长约 ${minutes} 分钟（台词+动作约合 ${lengthBy(IN_A_MINUTE.least)}-${lengthBy(IN_A_MINUTE.most)} 字），信息密度拉满，无一场废戏；`,
    `3. ${beat}`,
    `4. ${speech}`,
    `5. ${emotion}（${hook}）`,
    "6. 严格使用【前情与任务】给定的 beats（场次概要）展开成完整场戏，不遗漏关键拍；",
    "7. 人设与口吻以角色卡为准，OOC 是严重错误；台账登记的状态不得矛盾；",
    "8. 开场 3 秒抓人：以动作或冲突直接入戏，禁止缓起；集尾留钩子；",
    "9. 只输出剧本本身，不带「第X集」标题行、不带任何解释。",
    instructionSlot(instruction),
  ]);
  return {
    system: withMemory(base, memory),
    user: `请现在写出「${chapterHeading(project, chapter)}」的完整剧本（约 ${minutes} 分钟成片量）。`,
  };
}

export function episodeScenesPrompt({ project, chapter, count }: PromptContext): PromptPair {
  if (!chapter) throw new Error("episode-scenes 需要 targetId 指向一个章节（集）");
  return {
    system: jsonSystemText(
      [
        ROLE,
        "",
        `任务：把「${chapterHeading(project, chapter)}」的剧本/提纲拆解为标准场列表。`,
        "要求：",
        `- 按出场顺序拆 ${count ?? "4-10"} 场；每场 = 同一地点、同一时间段的连续戏剧动作；`,
        "- location 具体到可执行（「陆家别墅客厅」优于「家里」）；timeOfDay 用 日/夜/晨/黄昏/日内/夜内；",
        "- synopsis 写本场冲突与结果（一句话）；出场角色用角色名（必须与角色卡一致）；",
        "- 场与场之间服从剧本节奏：冲突升级 → 爆点 → 钩子场收尾。",
      ],
      '{"scenes":[{"title":"场标题","location":"地点","timeOfDay":"日","synopsis":"本场梗概","characters":["角色名"]}]}',
    ),
    user: scenesMaterial(project, chapter),
  };
}

export function sceneShotsPrompt({ project, chapter, firstScene }: PromptContext): PromptPair {
  if (!chapter) throw new Error("scene-shots 需要 targetId 指向一个章节（集）");
  if (chapter.scenes.length === 0)
    throw new Error("scene-shots 需要该集先完成拆场（episode-scenes）");
  return {
    system: jsonSystemText(
      [
        ROLE,
        "",
        `任务：为「${chapterHeading(project, chapter)}」的每一场编写分镜头表（竖屏 9:16 真人短剧）。`,
        "要求：",
        "- 每场拆 3-8 个镜头；每个镜头标注 scene（场序号，如 1/2/3）；",
        "- shotSize 景别：ECU 特写/ CU 近景/ MCU 中近景/ MS 中景/ MFS 中远景/ FS 全景/ WS 远景/ EWS 大远景——竖屏短剧以 MCU/CU 为主；",
        "- cameraMovement 运镜：static/pan/tilt/dolly-in/dolly-out/tracking/crane/handheld/zoom/rack-focus；情绪戏用手持或 dolly-in 表达；",
        "- actionSummary 一句话写清画面里「谁在做什么、镜头强调什么」；",
        "- dialogue 该镜头的台词（无台词用「旁白：」或留空字符串）；",
        "- visualPrompt：英文生图/生视频提示词，不超过 40 个英文词，主体+动作+景别+光线+情绪，为 AI 分镜预览用；",
        '- durationSec 单镜头时长 1-6 秒（口播镜头按台词长度估）；mediaType 一律 "live"（真人短剧默认）；',
        "- 镜头间遵循轴线与视线匹配原则，保证剪辑连贯。",
      ],
      '{"shots":[{"scene":1,"shotSize":"MCU","cameraMovement":"handheld","actionSummary":"画面动作","dialogue":"台词或旁白：xxx","characters":["角色名"],"visualPrompt":"English visual prompt, within 40 words","durationSec":3,"mediaType":"live"}]}',
    ),
    user: shotsMaterial(project, chapter, firstScene, {
      title: "镜头语言约定",
      body: project.styleBible.cameraLanguage || "（按通用竖屏短剧规范）",
    }),
  };
}

export function summaryPrompt({ project, chapter }: PromptContext): PromptPair {
  if (!chapter) throw new Error("summary 需要 targetId 指向一个章节（集）");
  return {
    system: jsonSystemText(
      [
        ROLE,
        "",
        `任务：为「${chapterHeading(project, chapter)}」生成结构化台账。`,
        "要求：",
        "- summary：200 字以内——本集事件链、人物关系变化、集尾悬念；",
        "- foreshadows：本集新埋的钩子/伏笔，以及既有伏笔的推进或回收（回收注明「已回收：xxx」）；",
        "- events：不可逆的关键事件（身份暴露、协议签订、撕破脸）；",
        "- states：角色状态或关系变化，格式「角色名：变化」（如「苏晚：与陆家决裂」）；没有则空数组；",
        "- 只登记影响后续写作的事实。",
      ],
      '{"summary":"200字内摘要","foreshadows":["伏笔"],"events":["事件"],"states":["角色名：状态变化"]}',
    ),
    user: `【本集剧本】\n${chapter.content}`,
  };
}

export function ideaExpandPrompt(context: PromptContext): PromptPair {
  return {
    system: systemText([
      ROLE,
      "",
      "任务：围绕用户的短剧灵感做自由扩写（题材判断、爆点引擎设计、人设方案、前X集钩子链路均可）。",
      "要求：",
      "- 若绑定了作品项目，扩写需与其核心设定兼容，并点明「如何接入主线」；",
      "- 一切建议以「充值卡点/完播率」为最终标尺：每个方案标注它服务于哪个指标；",
      "- 分点书写、落到「能直接开写」的颗粒度。",
    ]),
    user: ideaMaterial(context, "（用户没有给出具体灵感，请围绕核心设定给出 3 个高爆点方向）"),
  };
}
