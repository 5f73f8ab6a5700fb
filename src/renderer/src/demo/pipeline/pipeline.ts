import type { BridgeApi } from "../../../../shared/contract.ts";
import type {
  PipelineEvent,
  PipelineKind,
  PipelineRequest,
} from "../../../../shared/types/pipeline.ts";
import { pushTo } from "../frame/push.ts";
import { wait, waitAbout } from "../frame/time.ts";
import { uid } from "../frame/uid.ts";
import { applyPipelineResult } from "./results.ts";

const PIPELINE_LABELS: Record<PipelineKind, string> = {
  outline: "生成全书大纲",
  characters: "抽取角色卡",
  worldbook: "生成世界观词条",
  "volume-outline": "生成本卷逐章提纲",
  "chapter-draft": "生成本章正文",
  "chapter-review": "审校本章",
  summary: "生成本章摘要",
  "episode-scenes": "剧集拆场",
  "scene-shots": "场拆镜头",
  "idea-expand": "灵感扩写",
};

const runningPipelines = new Set<string>();
const cancelledPipelines = new Set<string>();

export const pipeline: BridgeApi["pipeline"] = {
  async run(request) {
    const requestId = uid("req");
    void runMockPipeline(request, requestId);
    return { requestId };
  },
  async cancel(requestId) {
    cancelledPipelines.add(requestId);
    return runningPipelines.delete(requestId);
  },
};

async function runMockPipeline(request: PipelineRequest, requestId: string): Promise<void> {
  runningPipelines.add(requestId);
  // Only a page starts runs here: a chat's command would name its session.
  const tell = (event: Omit<PipelineEvent, "sessionId" | "requestId" | "level">) =>
    pushTo("pipelineEvent", { sessionId: "", requestId, ...event, level: "info" });

  for (const step of stepsOf(request.kind)) {
    await waitAbout(520, 320);
    if (cancelledPipelines.has(requestId)) return;
    tell(step);
  }
  const result = applyPipelineResult(request);
  await wait(360);
  if (cancelledPipelines.has(requestId)) return;
  runningPipelines.delete(requestId);
  tell({ stage: "done", progress: 100, label: "生成完成", result });
}

function stepsOf(
  kind: PipelineKind,
): Pick<PipelineEvent, "stage" | "progress" | "label" | "detail">[] {
  const task = PIPELINE_LABELS[kind] ?? kind;
  const generating = { stage: "generating", label: `正在${task}` } as const;
  return [
    {
      stage: "planning",
      progress: 8,
      label: "规划任务结构",
      detail: `装配三层上下文 · ${task}`,
    },
    { ...generating, progress: 38, detail: "设定层 + 台账层 + 任务层 已注入" },
    { ...generating, progress: 72, detail: "解析结构化产物…" },
    kind === "chapter-draft"
      ? {
          stage: "reviewing",
          progress: 90,
          label: "Reflection 审校",
          detail: "字数 / 节奏 / 一致性 / 爽点密度",
        }
      : { ...generating, progress: 92, detail: "收尾整理…" },
  ];
}
