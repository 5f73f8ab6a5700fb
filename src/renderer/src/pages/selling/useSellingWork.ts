import { useMemo } from "react";
import { cutText } from "../../../../shared/text.ts";
import { takeTypedPoint } from "../../product/typedPoint.ts";
import { useWizardPrompts } from "../../product/wizard/useWizardPrompts.ts";
import { writeReply } from "../../product/wizard/writeReply.ts";
import { useToast } from "../../stores/ui/ui.ts";
import type { SessionPromptHandle } from "../../studio/useSessionPrompt.ts";
import { composeSellingScriptPrompt, composeSellingStoryboardPrompt } from "./prompts.ts";
import { parseSellingScript, type SellingScript } from "./script.ts";
import { sellingRequest, sellingWizard } from "./sellingWizard.ts";
import { parseSellingStoryboard, type SellingShot } from "./storyboard.ts";

/** What the model wrote for the video, and what has it write. */
export interface SellingWriting {
  scriptPrompt: SessionPromptHandle;
  boardPrompt: SessionPromptHandle;
  script: SellingScript | null;
  shots: SellingShot[];
  generateScript(): void;
  generateStoryboard(): void;
}

export function useSellingWork(): SellingWriting {
  const [scriptPrompt, boardPrompt] = useWizardPrompts(sellingWizard);
  const toast = useToast();
  const scriptReply = scriptPrompt.reply;
  const scriptText = scriptReply?.text;
  const boardText = boardPrompt.reply?.text;
  const script = useMemo(() => parseSellingScript(scriptText), [scriptText]);
  const shots = useMemo(() => parseSellingStoryboard(boardText), [boardText]);

  function generateScript() {
    takeTypedPoint(sellingWizard);
    const request = sellingRequest();
    if (!request.productName.trim()) return toast("先填写商品名", "error");
    if (request.sellingPoints.length === 0) {
      return toast("至少写 1 条卖点，脚本才有内容", "error");
    }
    sellingWizard.showStep(2);
    void writeReply(scriptPrompt.run, {
      session: "带货种草脚本",
      prompt: composeSellingScriptPrompt(request),
      source: sellingWizard.source(),
      output: { kind: "selling", title: `${request.productName} · 带货脚本` },
      onWritten: sellingWizard.forgetBoardError,
      isRead: (reply) => parseSellingScript(reply) !== null,
      unread: "脚本已生成，但没有解析成标准段落，已按 Markdown 展示",
      failed: "脚本生成失败，可在右侧重试",
    });
  }

  function generateStoryboard() {
    const request = sellingRequest(scriptReply);
    const written =
      script ?? (scriptReply && scriptFromReply(scriptReply.text, request.sellingPoints));
    if (!written) return toast("先生成种草脚本", "error");
    void writeReply(boardPrompt.run, {
      session: "带货分镜表",
      prompt: composeSellingStoryboardPrompt(request, written),
      source: sellingWizard.source(scriptReply),
      output: { kind: "selling", title: `${request.productName} · 分镜表` },
      isRead: (reply) => parseSellingStoryboard(reply).length > 0,
      unread: "分镜原文已生成，但没有解析成表格；可复制原文或重试",
      failed: "分镜生成失败，可重试",
    });
  }

  return { scriptPrompt, boardPrompt, script, shots, generateScript, generateStoryboard };
}

/** For a reply in which no section was found: all of it is spoken. */
function scriptFromReply(reply: string, points: string[]): SellingScript {
  return {
    hook: cutText(reply, 200),
    points,
    voiceover: cutText(reply, 1600),
    subtitles: [],
    cta: "",
    compliance: "",
    raw: reply,
  };
}
