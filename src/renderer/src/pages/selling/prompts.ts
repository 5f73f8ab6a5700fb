import { numberedLines } from "../../product/packageParts.ts";
import { type SellingRequest, sellingPlatformMeta, sellingStyleMeta } from "./request.ts";
import type { SellingScript } from "./script.ts";

export function composeSellingScriptPrompt(request: SellingRequest): string {
  const platform = sellingPlatformMeta(request.platform);
  const style = sellingStyleMeta(request.style);
  const points = numberedLines(request.sellingPoints);
  return `你是${platform.label}带货短视频编导。请写一条约 30 秒的种草脚本，风格：${style.label}（${style.desc}）。

【商品信息】
商品名：${request.productName || "（未填写）"}
价格：${request.price || "（未填写，脚本里不要编造优惠）"}
卖点：${points.join("；") || "（未填写）"}
目标人群：${request.audience || "按商品常识推断"}
商品图：本机已上传 ${request.imageCount} 张（仅在剪映/豆包手动使用，不进提示词明文；脚本需写明「商品锁定」要求）。

【平台要求】${platform.ratio} 竖屏；${platform.tips}
- 前 3 秒必须有钩子：痛点、反常识或价格冲击；随后 3 条卖点必须具体可验证。
- 口播逐句写，一行一句，带时间戳；字幕单行 ≤ 14 字。
- 结尾必须有明确 CTA（点击下方 / 评论区扣 1 / 进直播间）。

【合规红线】
- 禁用：最、第一、国家级、顶级、唯一、100%、绝对、永久、万能等绝对化用语。
- 不虚构功效、销量、奖项、用户评价；价格与优惠必须与商品信息一致；美妆/食品/保健类不承诺疗效。

【输出格式】严格按下面结构，不要额外解释：
【钩子】<一句话，≤ 20 字>
【卖点】
1. <具体卖点，带场景或对比>
2. <…>
3. <…>
【口播】
0-3s：<…>
3-10s：<…>
10-20s：<…>
20-30s：<…>
【字幕】
- <≤14 字>
- <…>
【CTA】<…>
【合规提醒】<本脚本需要二次确认的风险点，1-3 条>`;
}

export function composeSellingStoryboardPrompt(
  request: SellingRequest,
  script: SellingScript,
): string {
  const platform = sellingPlatformMeta(request.platform);
  const style = sellingStyleMeta(request.style);
  return `你是带货短视频分镜师。请把下面的种草脚本拆成可直接拍摄 / 逐镜生成的分镜表。

【商品信息】
商品名：${request.productName || "（未填写）"}；价格：${request.price || "（未填写）"}；平台：${platform.label}；风格：${style.label}
卖点：${request.sellingPoints.join("；") || "（未填写）"}

【脚本】
钩子：${script.hook || "—"}
卖点：${script.points.join("；") || "—"}
口播：${script.voiceover || "—"}
字幕：${script.subtitles.join("；") || "—"}
CTA：${script.cta || "—"}

【要求】
- ${platform.ratio} 竖屏，总时长约 30 秒，共 7-9 个镜头，单镜头 2-5 秒。
- 画面写清景别、动作、场景、光线；口播逐镜分配；字幕单行 ≤ 14 字。
- 「商品锁定说明」必须逐镜写清：商品外观 / 包装 / 颜色 / Logo 位置保持一致，不穿模不变形。
- 合规：不出现最 / 第一 / 国家级 / 顶级 / 唯一 / 100% 等词；不虚构功效与数据。

【输出格式】只输出下面这张 Markdown 表格，不要额外解释：
| 镜号 | 时长 | 画面 | 口播 | 字幕 | 商品锁定说明 |
|---|---|---|---|---|---|
| 1 | 0-3s | <…> | <…> | <…> | <…> |
| 2 | 3-6s | <…> | <…> | <…> | <…> |
…（写满全部镜头）`;
}
