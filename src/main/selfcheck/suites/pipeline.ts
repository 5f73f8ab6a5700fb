import { CALL_FAILED } from "../../../shared/canvas/callFailed.ts";
import type {
  PipelineEvent,
  PipelineKind,
  PipelineRequest,
  PipelineResult,
} from "../../../shared/types/pipeline.ts";
import type { Chapter, Project, ProjectInit } from "../../../shared/types/project.ts";
import { runCanvasChat } from "../../agent/canvas/canvasChat.ts";
import { handleSessionChat } from "../../agent/chat/chatAgent.ts";
import { runPipeline } from "../../agent/runPipeline.ts";
import { createProject, existingProject } from "../../services/projects/projects.ts";
import { createSession, getSession } from "../../services/sessions/sessions.ts";
import { setSettings } from "../../services/settings/settings.ts";
import { check } from "../check.ts";
import { keepingSettings } from "../keepingSettings.ts";
import { startMockLlm } from "../mockLlm.ts";

const NOVEL: ProjectInit = {
  kind: "novel",
  title: "端到端测试小说",
  premise: "少年觉醒血脉的玄幻故事",
  target: { volumes: 2, chaptersPerVolume: 2, wordsPerChapter: 2500 },
};
const DRAMA: ProjectInit = {
  kind: "short_drama",
  title: "端到端测试短剧",
  premise: "逆袭爽剧",
  target: { volumes: 1, chaptersPerVolume: 1, wordsPerChapter: 3000, episodeMinutes: 3 },
};

/** The creation agent from request to stored text, against a model server of our own. */
export async function pipelineSmoke(): Promise<void> {
  const model = await startMockLlm();
  try {
    await keepingSettings(
      ["providers", "activeProviderId", "activeModel", "streaming"],
      async () => {
        useModel(model.baseUrl);
        const novelId = (await createProject(NOVEL)).id;
        await novelChecks(novelId);
        await dramaChecks((await createProject(DRAMA)).id);
        await chatCheck(novelId);
        await canvasCheck(novelId);
        await noProviderCheck(novelId);
      },
    );
  } finally {
    await model.close();
  }
}

function useModel(baseUrl: string): void {
  setSettings({
    providers: [
      {
        id: "mock",
        label: "Mock 供应商",
        baseUrl,
        apiKey: "trial-auth-val",
        models: ["mock-model"],
        enabled: true,
        isCustom: true,
      },
    ],
    activeProviderId: "mock",
    activeModel: "mock-model",
    streaming: true,
  });
}

interface Run {
  result: PipelineResult;
  events: PipelineEvent[];
  /** The project as the run left it. */
  project: Project;
}

async function run(request: PipelineRequest): Promise<Run> {
  const events: PipelineEvent[] = [];
  const result = await runPipeline(request, (event) => events.push(event), undefined, {
    requestId: `t-${request.kind}`,
  });
  return { result, events, project: existingProject(request.projectId) };
}

/** The instruction names the reply that the model server is to give. */
function marked(kind: PipelineKind, projectId: string, targetId?: string): PipelineRequest {
  return { kind, projectId, targetId, instruction: `SMOKE_KIND=${kind}` };
}

function checkRun({ result }: Run, name: string, ok: boolean, detail: string): void {
  const message = result.message.slice(0, 80);
  check(`pipeline.${name}`, result.ok && ok, `ok=${result.ok} ${detail} 结果=${message}`);
}

function firstChapter({ volumes }: Project): Chapter {
  const chapter = volumes[0]?.chapters[0];
  if (!chapter) throw new Error("第一卷没有章节");
  return chapter;
}

async function novelChecks(id: string): Promise<void> {
  const outline = await run(marked("outline", id));
  const { volumes } = outline.project;
  const { events } = outline;
  checkRun(
    outline,
    "outline",
    volumes.length === 2 && Boolean(volumes[0]?.title.includes("觉醒")),
    `卷数=${volumes.length} 事件=${events.length}`,
  );
  check(
    "pipeline.outline.events",
    events[0]?.stage === "planning" && events.some(({ stage }) => stage === "done"),
    "planning→done 事件链",
  );

  const planned = await run(marked("volume-outline", id, volumes[0]?.id));
  const chapters = planned.project.volumes[0]?.chapters ?? [];
  const status = chapters[0]?.status;
  checkRun(
    planned,
    "volume-outline",
    status === "outlined",
    `章数=${chapters.length} 状态=${status}`,
  );

  const { id: chapterId } = firstChapter(planned.project);
  const drafted = await run(marked("chapter-draft", id, chapterId));
  const draft = firstChapter(drafted.project);
  checkRun(
    drafted,
    "chapter-draft",
    draft.content.length > 100 && draft.status === "drafted",
    `字数=${draft.wordCount} 状态=${draft.status}`,
  );

  const reviewed = await run({ kind: "chapter-review", projectId: id, targetId: chapterId });
  const score = firstChapter(reviewed.project).review?.score ?? 0;
  checkRun(reviewed, "chapter-review", score > 0, `分数=${score}`);

  const summed = await run(marked("summary", id, chapterId));
  const entries = summed.project.continuity.length;
  checkRun(summed, "summary", entries > 0, `台账=${entries} 条`);
}

async function dramaChecks(id: string): Promise<void> {
  const outline = await run(marked("outline", id));
  const { volumes } = outline.project;
  checkRun(outline, "drama.outline", true, `卷数=${volumes.length}`);
  const planned = await run(marked("volume-outline", id, volumes[0]?.id));
  const episode = firstChapter(planned.project);
  checkRun(planned, "drama.volume-outline", true, `章=${episode.title}`);

  const staged = await run(marked("episode-scenes", id, episode.id));
  const { scenes } = firstChapter(staged.project);
  checkRun(staged, "episode-scenes", scenes.length > 0, `场数=${scenes.length}`);
  const shot = await run(marked("scene-shots", id, episode.id));
  const { shots } = firstChapter(shot.project);
  checkRun(shot, "scene-shots", shots.length > 0, `镜头数=${shots.length}`);
}

async function chatCheck(projectId: string): Promise<void> {
  const { id } = await createSession({ title: "端到端会话", projectId });
  const { ok } = await handleSessionChat({ sessionId: id, content: "帮我看看第一章的节奏怎么样" });
  const last = (await getSession(id))?.messages.at(-1);
  const reply = last?.role === "assistant" ? last.content : "";
  // A failure becomes a message too.
  check(
    "chat.stream",
    ok && reply !== "" && !last?.error,
    last?.error ?? `回复 ${reply.length} 字`,
  );
}

async function canvasCheck(projectId: string): Promise<void> {
  const { reply, ops } = await runCanvasChat({
    projectId,
    message: "新建一个文本节点：第一集开场，30 秒反转",
    canvas: { nodes: [], edges: [], viewport: { x: 0, y: 0, zoom: 1 } },
  });
  const hasFailed = reply.startsWith(CALL_FAILED);
  check(
    "canvas.chat",
    reply !== "" && Array.isArray(ops) && !hasFailed,
    hasFailed ? reply : `回复 ${reply.length} 字，ops=${ops.length}`,
  );
}

async function noProviderCheck(projectId: string): Promise<void> {
  setSettings({ providers: [], activeProviderId: null, activeModel: null });
  const { result } = await run(marked("outline", projectId));
  const isToldWhy = /供应商|配置|密钥|账号/.test(result.message);
  check("pipeline.no-provider", !result.ok && isToldWhy, result.message.slice(0, 50));
}
