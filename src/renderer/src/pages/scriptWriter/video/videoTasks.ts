import { create } from "zustand";
import { messageOf } from "../../../../../shared/messageOf.ts";
import type { DoubaoGenerateRequest, DoubaoVideoTask } from "../../../../../shared/types/doubao.ts";
import { api } from "../../../api/bridge.ts";
import { makeVideoTask } from "../../../stores/doubao/videoTasks.ts";
import { useUi } from "../../../stores/ui/ui.ts";

/** It outlives the panel, as a video that is being made does. */
export const useGenerating = create(() => ({ isGenerating: false }));

const { setState } = useGenerating;
const { toast } = useUi.getState();

/** Answers whether there is a task now, whatever became of it. */
export async function generateVideo(request: DoubaoGenerateRequest): Promise<boolean> {
  setState({ isGenerating: true });
  try {
    await tellOfTask(await makeVideoTask(request));
    return true;
  } catch (error) {
    toast(messageOf(error, "生成失败"), "error");
    return false;
  } finally {
    setState({ isGenerating: false });
  }
}

async function tellOfTask({ status, prompt, error }: DoubaoVideoTask): Promise<void> {
  if (status === "error") toast(`生成失败：${error || "未知错误"}`, "error");
  else if (status === "done") toast("视频已生成，可在任务列表打开链接", "success");
  else if (status === "running") toast("生成任务已提交（本地桥接处理中）", "success");
  else if (await openDoubaoPage(prompt)) {
    toast("已复制提示词并打开豆包网页，生成后回到此处「回填视频链接」");
  }
}

/** With the prompt on the clipboard. Answers whether it is open; a failure is told. */
export async function openDoubaoPage(prompt: string): Promise<boolean> {
  try {
    await api.doubao.openWeb(prompt || undefined);
    return true;
  } catch (error) {
    toast(messageOf(error, "豆包网页没有打开"), "error");
    return false;
  }
}
