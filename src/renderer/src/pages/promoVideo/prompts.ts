import { numberedLines } from "../../product/packageParts.ts";
import type { PromoPlan } from "./plans.ts";
import type { PromoDuration, PromoRatio, PromoRequest } from "./request.ts";

const PROMO_BEATS: Record<PromoDuration, string> = {
  15: "0-3s / 3-8s / 8-12s / 12-15s",
  30: "0-3s / 3-10s / 10-20s / 20-30s",
  60: "0-3s / 3-15s / 15-30s / 30-45s / 45-60s",
};

const SHOT_COUNTS: Record<PromoDuration, number> = { 15: 5, 30: 9, 60: 14 };

const RATIO_HINTS: Record<PromoRatio, string> = {
  "16:9": "（横屏：可用左右构图与横向运镜，注意移动端缩小后的可读性）",
  "9:16": "（竖屏：主体居中偏上，字幕留底部安全区，避免大横向构图）",
  "1:1": "（方形：信息流首帧要能独立成立，主体居中）",
};

export function composePromoPlanPrompt(request: PromoRequest): string {
  const { ratio, durationSec, audience, styles } = request;
  return `你是资深品牌广告导演兼分镜师。请为下面这个产品设计 4 个差异明显的宣传片方向。

【产品档案】
${productBlock(request)}

【交付要求】
- 画幅：${ratio}${RATIO_HINTS[ratio]}
- 成片时长：${durationSec} 秒
- 目标受众：${audience || "按产品常识推断"}
- 风格方向：${styles.join("、") || "不限，但四个方向必须明显不同"}
- 必须能落地拍摄：写清场景、人物、动作、镜头运动与光线；不要用「炫酷 / 高级感 / 氛围感拉满」这类空词。
- 硬性节奏：开场 3 秒内必须有钩子（反常识问题 / 强对比画面 / 一句戳心台词）；之后每 2 秒至少一个新信息；${durationSec} 秒内完成「钩子 → 痛点 → 产品出场 → 记忆点」。
- 字幕：单行不超过 14 字，关键信息短句化，保证手机小屏可读。
- 声音：写清配乐风格、音效点、人声（旁白 / 对白）与必要的静音留白，并附一句「声音校验」提示（人声是否被 BGM 压住、有无爆音）。
- 合规：不写绝对化用语（最 / 第一 / 国家级 / 顶级 / 唯一等）；不虚构数据、奖项与用户评价。

【输出格式】只输出 4 个方案，严格按下面结构；不要额外解释、不要代码块、不要表格：
## 方案一：<8 字以内方向名>
- 一句话创意：<一句话说清这支片子讲什么>
- 开场钩子：<0-3 秒画面 + 台词>
- 分镜段落：${PROMO_BEATS[durationSec]}（每段写：时间 + 画面 + 信息点，用「；」分隔）
- 配乐建议：<风格 / 乐器 / 节奏 + 音效点 + 声音校验>
- 样帧提示词：<可直接用于 AI 生图的中文提示词：主体 / 场景 / 光线 / 镜头 / 景别 / 画幅 ${ratio}，写实电影质感>
## 方案二：<…>
…（方案三、方案四同构，字段名保持完全一致）`;
}

export function composePromoStoryboardPrompt(request: PromoRequest, plan: PromoPlan): string {
  const { ratio, durationSec } = request;
  return `你是宣传片分镜师。请把下面选定的方向拆成可直接投喂 AI 视频模型的分镜脚本。

【产品档案】
${productBlock(request)}

【选定方向】
标题：${plan.title || "未命名方向"}
一句话创意：${plan.idea || "—"}
开场钩子：${plan.hook || "—"}
分镜段落：${plan.segments || "—"}
配乐建议：${plan.music || "—"}
样帧提示词：${plan.framePrompt || "—"}

【硬性要求】
- 总时长 ${durationSec} 秒，约 ${SHOT_COUNTS[durationSec]} 个镜头，单镜头 2-4 秒；画幅 ${ratio}。
- 画面真实可拍：场景、人物、动作、景别、镜头运动、光线都要写清楚；不要出现文字乱码或未授权真实人物。
- 节奏：第 1 个镜头必须是 3 秒钩子；每 2 秒至少一个新信息；结尾留一个可记住的产品画面。
- 字幕：每条文案单行不超过 14 字；文案与画面信息不重复堆叠。
- 声音：每个镜头写清 BGM / 音效 / 人声，并给出一句「声音校验」提示。
- 商品一致性：产品外观、包装、颜色、Logo 位置不得变化。

【输出格式】严格按下面结构，不要表格、不要额外解释：
### 镜头 1 ｜ 0-3s
- 画面：<场景 + 人物 + 动作 + 景别 + 运镜 + 光线>
- 文案：<字幕 / 旁白，单行 ≤ 14 字>
- 转场：<硬切 / 叠化 / 匹配剪辑…>
- 音效：<BGM + 音效 + 人声；声音校验：…>
### 镜头 2 ｜ 3-6s
…（依次写完全部镜头，时间必须连续覆盖 0 到 ${durationSec} 秒）`;
}

function productBlock(request: PromoRequest): string {
  const points = numberedLines(request.sellingPoints);
  const lines = [
    `产品名：${request.productName || "（未填写）"}`,
    `一句话介绍：${request.intro || "（未填写）"}`,
    `核心卖点：${points.join("；") || "（未填写）"}`,
    `目标人群：${request.audience || "（未填写，按产品常识推断）"}`,
  ];
  if (request.referenceUrl) lines.push(`参考链接：${request.referenceUrl}`);
  return lines.join("\n");
}
