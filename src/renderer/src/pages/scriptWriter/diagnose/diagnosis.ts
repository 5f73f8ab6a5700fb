import type { Tone } from "../../../widgets/tone.ts";

interface DiagnosisDimension {
  id: string;
  label: string;
  /** The parts of the method that it stands for. */
  source: string;
  checks: readonly string[];
}

export const DIAGNOSIS_DIMENSIONS: readonly DiagnosisDimension[] = [
  {
    id: "structure",
    label: "结构",
    source: "剧本医生 2.5 编剧内核 / 2.6 信息边界 / 2.10 伏笔",
    checks: [
      "主题能否一句话说清；主题是否靠人物行动体现，而不是角色站着说教",
      "主角弧光是否有起点、考验、变化、闭环；变化的代价是否合理",
      "冲突是否只有外在打斗，内在冲突 / 关系冲突 / 价值冲突是否缺位",
      "角色是否说了自己不该知道的信息（开天眼），信息获取路径是否交代",
      "伏笔是否埋下、是否超期未回收；场次顺序是否因果链清晰",
    ],
  },
  {
    id: "rhythm",
    label: "节奏",
    source: "剧本写作 R1 短剧 / R2 连续剧 + writing-craft 区2 节奏曲线",
    checks: [
      "短剧前 3 秒是否留人；每 15 秒是否有一个小钩子或信息增量",
      "单集是否形成「压 → 小扬 → 压 → 爆」的情绪曲线，爆点位置是否合理",
      "是否存在前情铺垫过长、连续两场同功能、场次可整段删除而不影响剧情",
      "场次时长与台词量是否失衡（一场戏只有对话没有动作，或只有动作没有信息）",
      "集尾是否停在新的压力 / 悬念上，而不是情绪已经落地",
    ],
  },
  {
    id: "motivation",
    label: "人物动机",
    source: "剧本医生 2.5 人物弧光 / 2.7 金手指代价 / 2.8 人设产能",
    checks: [
      "每个关键选择是否有 Want（表层目标）与 Need（深层缺失）支撑",
      "是否出现「为了推进剧情而行动」的动机跳跃或降智",
      "角色行为是否符合其身份、处境与已知信息，是否 OOC",
      "主角的特殊优势 / 金手指是否有代价、边界与反制，是否无脑碾压",
      "人物关系是否静态；关系变化是否真正驱动剧情",
    ],
  },
  {
    id: "dialogue",
    label: "对白",
    source: "台词专家 维度1 辨识度 / 维度2 潜台词 / 维度5 信息效率 / 维度6 节奏",
    checks: [
      "删掉角色名后，是否还能认出这句话是谁说的（语言指纹）",
      "台词是否字面意思等于真实意思（潜台词缺失），是否大量自报家门",
      "是否向早已知道信息的对象解释设定（exposition），信息密度是否过低",
      "单句是否过长、没有气口；是否人人一个腔调",
      "是否出现角色说出不该知道的信息（信息越界）",
    ],
  },
  {
    id: "hook",
    label: "钩子",
    source: "台词专家 维度9 切片传播度 + pattern-library 钩子 / 爽点",
    checks: [
      "开场是否有具体动作 / 冲突 / 反常信息，而不是环境描写或人物起床",
      "每集是否有可单独切条的「高光句 / 打脸 / 反转」",
      "钩子类型是否连续重复（每集都用同一种误会或追车）",
      "爽点是否由前文铺垫换来，而不是天降外挂",
      "集尾钩子是否制造了「必须看下一集」的信息缺口",
    ],
  },
  {
    id: "compliance",
    label: "合规",
    source: "剧本医生 2.13 题材专项 + 台词专家 维度8 文化敏感度",
    checks: [
      "价值观导向：是否美化犯罪 / 暴力 / 违法违规手段而不给代价",
      "平台审查红线：血腥、软色情、赌博、迷信、未成年人不当情节",
      "文化敏感度：地域 / 民族 / 宗教 / 性别刻板印象与出海风险",
      "是否出现真实品牌、真实人物、真实案件的影射与侵权风险",
      "广告法 / 医疗金融等特殊行业的绝对化用语与功效承诺",
    ],
  },
];

export type DiagnosisScope = "episode" | "series" | "fragment";

/** In the order in which they are offered. */
export const DIAGNOSIS_SCOPE_TEXT: Record<DiagnosisScope, string> = {
  episode: "单集 / 单话诊断",
  series: "全剧诊断",
  fragment: "单场 / 片段诊断",
};

export interface ScoreGrade {
  label: string;
  tone: Tone;
  hint: string;
}

export function diagnosisGrade(score: number | null): ScoreGrade {
  if (score === null) return { label: "未评分", tone: "neutral", hint: "按原文阅读" };
  if (score >= 85) return { label: "优秀", tone: "success", hint: "可直接进入下一阶段" };
  if (score >= 70) return { label: "良好", tone: "primary", hint: "按 P1 建议打磨" };
  if (score >= 55) return { label: "需打磨", tone: "warning", hint: "优先修 P0 / P1" };
  return { label: "高风险", tone: "danger", hint: "建议先重构再推进" };
}
