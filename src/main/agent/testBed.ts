import { onTestFinished } from "vitest";
import type {
  PipelineEvent,
  PipelineRequest,
  PipelineResult,
} from "../../shared/types/pipeline.ts";
import type { Chapter, Project, ProjectKind, Volume } from "../../shared/types/project.ts";
import { newChapter } from "../../shared/work/newChapter.ts";
import { type MockLlmOptions, type MockRequest, startMockLlm } from "../selfcheck/mockLlm.ts";
import { createProject, getProjectSync, updateProject } from "../services/projects/projects.ts";
import { setSettings } from "../services/settings/settings.ts";
import { startTestCore, type TestCore } from "../testing/testCore.ts";
import { runPipeline } from "./runPipeline.ts";

export interface TestBed {
  core: TestCore;
  /** Every request that reached the model. */
  asked: MockRequest[];
  run(req: PipelineRequest): Promise<{ result: PipelineResult; events: PipelineEvent[] }>;
}

/** A core without a window whose model answers with `reply`, or with canned replies. */
export async function startTestBed(
  reply?: MockLlmOptions["reply"],
  pace: Omit<MockLlmOptions, "reply"> = {},
): Promise<TestBed> {
  const core = await startTestCore();
  const asked: MockRequest[] = [];
  const model = await startMockLlm({
    ...pace,
    reply: (request) => {
      asked.push(request);
      return reply?.(request);
    },
  });
  onTestFinished(async () => {
    await core.quit();
    await model.close();
  });
  setSettings({
    providers: [
      {
        id: "mock",
        label: "Mock",
        baseUrl: model.baseUrl,
        apiKey: "key",
        models: ["mock-model"],
        enabled: true,
        isCustom: true,
      },
    ],
    activeProviderId: "mock",
    activeModel: "mock-model",
  });
  const run: TestBed["run"] = async (req) => {
    const events: PipelineEvent[] = [];
    const result = await runPipeline(req, (event) => events.push(event));
    return { result, events };
  };
  return { core, asked, run };
}

export function chapterOf(id: string, fields: Partial<Chapter> = {}): Chapter {
  const planned = { title: `标题${id}`, order: 1, status: "outlined", synopsis: "梗概" } as const;
  return newChapter({ id, ...planned, ...fields });
}

export function volumeOf(id: string, chapters: Chapter[], fields: Partial<Volume> = {}): Volume {
  return { id, title: `卷${id}`, order: 1, premise: "卷梗概", chapters, ...fields };
}

export async function storeProject(
  kind: ProjectKind,
  fields: Partial<Project> = {},
): Promise<Project> {
  const { id } = await createProject({ kind, title: "试作", premise: "少年觉醒", target: {} });
  return updateProject(id, fields);
}

export function reload(project: Project): Project {
  const stored = getProjectSync(project.id);
  if (!stored) throw new Error("the project is gone");
  return stored;
}

/** `reload` and find one chapter. */
export function reloadChapter(project: Project, chapterId: string): Chapter {
  const chapter = reload(project)
    .volumes.flatMap(({ chapters }) => chapters)
    .find(({ id }) => id === chapterId);
  if (!chapter) throw new Error("the chapter is gone");
  return chapter;
}
