import {
  charactersMaterial,
  ideaMaterial,
  outlineMaterial,
  volumeMaterial,
  worldbookMaterial,
} from "./material.ts";
import {
  chapterHeading,
  instructionSlot,
  jsonSystemText,
  KIND_ROLE,
  KIND_UNIT,
  systemText,
  withMemory,
} from "./shared.ts";
import type { PromptContext, PromptPair } from "./types.ts";

const ROLE = KIND_ROLE.novel;

export function outlinePrompt({ project, instruction, count }: PromptContext): PromptPair {
  return {
    system: jsonSystemText(
      [
        ROLE,
        "",
        "任务：为一部长篇小说规划全书卷级大纲。",
        "要求：",
        `- 恰好 ${count ?? project.target.volumes} 卷，每卷有独立的阶段性冲突与成长弧线，卷与卷之间递进（局面升级、对手变强、世界观展开）；`,
        "- premise 字段写 150-300 字：本卷核心冲突、主要事件走向、爽点与钩子布局、卷末悬念；",
        "- 卷标题简洁有网感，能体现本卷主题（如「青云疑云」「宗门大比」）；",
        "- 严格围绕核心设定与目标规模，不要发明与设定冲突的势力或规则。",
        instructionSlot(instruction),
      ],
      '{"volumes":[{"title":"卷名","premise":"本卷梗概150-300字"}]}',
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
        "任务：从核心设定与已有大纲中提取主要角色卡。",
        "要求：",
        "- 覆盖主角、核心配角、主要反派（合计 4-10 人，宁缺毋滥，无戏份的角色不建卡）；",
        "- profile 涵盖：性格底色、背景来历、核心动机、说话风格与口头禅（若有）；",
        "- appearance 是可直接用于封面/插画的视觉描述（体型、发型发色、瞳色、气质、标志性衣着）；",
        "- variations 至少 1 个（默认造型）；主要角色建议 2-3 个（日常装/战斗装/受伤或黑化等关键状态）；",
        "- role 只能取 protagonist / supporting / antagonist / extra；",
        "- statusNotes 写角色在故事开端的初始状态（默认「初始状态」即可，除非设定另有说明）。",
        instructionSlot(instruction),
      ],
      '{"characters":[{"name":"姓名","aliases":["别称"],"role":"protagonist","profile":"性格/背景/动机/说话风格","appearance":"外貌视觉描述","variations":[{"label":"日常装","description":"造型描述"}],"statusNotes":"初始状态"}]}',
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
        "任务：建立世界观设定词条（worldbook）。",
        "要求：",
        "- 从设定与大纲中盘点所有专有名词：宗门/组织/势力、功法/道具体系、地理、纪元与历史事件、特殊规则；",
        "- 每个词条 content 写 50-150 字的清晰释义，写清「它能/不能做什么」「与主线的勾连」；",
        "- 词条数量 8-20 条，按重要性排序；key 用作品中出现的原词；",
        "- 与核心设定冲突的设定一律不写。",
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
  if (!volume) throw new Error("volume-outline 需要 targetId 指向一个卷");
  return {
    system: jsonSystemText(
      [
        ROLE,
        "",
        `任务：为《${project.title}》的${KIND_UNIT.novel.volume}「${volume.title}」规划逐章提纲。`,
        "要求：",
        `- 恰好 ${count ?? project.target.chaptersPerVolume} 章，每章 beats 3-6 个情节点，按发生顺序排列；`,
        "- 每章 synopsis 一两句话讲清「本章发生什么、推进了什么、钩在哪」；",
        "- 章与章之间因果咬合：上一章的结果是下一章的起因，不留断档；",
        "- 每 3-5 章安排一次小爽点/小高潮，卷末两章推向本卷高潮并留下一卷悬念；",
        "- beats 中可以标注伏笔动作（如「埋伏笔：玉佩来历」），便于后续台账登记。",
        instructionSlot(instruction),
      ],
      '{"chapters":[{"title":"章标题（不带序号）","synopsis":"本章梗概","beats":["情节点1","情节点2"]}]}',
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
  if (!chapter || !volume) throw new Error("chapter-draft 需要 targetId 指向一个章节");
  const words = project.target.wordsPerChapter || 2500;
  const base = systemText([
    ROLE,
    "",
    `现在为《${project.title}》撰写章节正文。硬性要求：`,
    `1. 字数 ${words} 字上下（允许 ±20%）：不足会显得单薄，超出会稀释节奏；`,
    "2. 章末必留钩子：用最后 1-2 段制造悬念/危机/反转，让读者必须点开下一章；",
    "3. 与前文无缝衔接：开场承接上一章结尾的场景与情绪，不复读前文；",
    "4. 严格使用【前情与任务】给定的 beats 推进情节，允许润色顺序与详略，不遗漏关键拍；",
    "5. 人设与口吻以角色卡为准，OOC（角色崩坏）是严重错误；已登记的伏笔与状态不得矛盾；",
    "6. 叙事视角与文风遵循全局风格；对话推进为主，叙述白描克制，杜绝大段设定倾泻；",
    "7. 只输出正文本身：不带「第X章」标题行、不带场景注释、不带任何解释性文字。",
    instructionSlot(instruction),
  ]);
  return {
    system: withMemory(base, memory),
    user: `请现在写出「${chapterHeading(project, chapter)}」（约 ${words} 字）的完整正文。`,
  };
}

export function summaryPrompt({ project, chapter }: PromptContext): PromptPair {
  if (!chapter) throw new Error("summary 需要 targetId 指向一个章节");
  return {
    system: jsonSystemText(
      [
        ROLE,
        "",
        `任务：为「${chapterHeading(project, chapter)}」生成结构化台账。`,
        "要求：",
        "- summary：200 字以内讲清「发生的事件链 + 角色状态变化 + 留下的悬念」，供后续章节做前情提要；",
        "- foreshadows：本章新埋的伏笔，以及既有伏笔在本章的推进/回收（回收的注明「已回收：xxx」）；",
        "- events：对后续剧情有影响的关键事件（一次性、不可逆的）；",
        "- states：角色状态变化，格式「角色名：变化描述」（如「林朔：左臂被废，获得残卷」）；没有则给空数组；",
        "- 只提取会影响后续写作的事实，不要复述剧情细节。",
      ],
      '{"summary":"200字内摘要","foreshadows":["新伏笔或有进展的伏笔"],"events":["关键事件"],"states":["角色名：状态变化"]}',
    ),
    user: `【章节正文】\n${chapter.content}`,
  };
}

export function ideaExpandPrompt(context: PromptContext): PromptPair {
  return {
    system: systemText([
      ROLE,
      "",
      "任务：围绕用户的灵感做自由扩写（头脑风暴、桥段设计、剧情推演、片段试写均可）。",
      "要求：",
      "- 若绑定了作品项目，扩写需与其核心设定兼容，并在结尾用一两句话点明「如何接入主线」；",
      "- 结构清晰：观点/方案分点书写，重要概念用「」高亮；",
      "- 大胆但克制：每条建议都要落到「能写」的颗粒度。",
    ]),
    user: ideaMaterial(
      context,
      "（用户没有给出具体灵感，请围绕核心设定给出 3 个可展开的故事方向）",
    ),
  };
}
