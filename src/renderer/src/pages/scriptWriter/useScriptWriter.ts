import { create } from "zustand";
import type { Chapter, Project } from "../../../../shared/types/project.ts";
import { useRoute, type WriterStepId } from "../../shell/router.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { sortStudioBriefs } from "../../stores/projects/studioBriefs.ts";
import { rememberWork, useStudioWork } from "../../stores/projects/studioWork.ts";
import { flattenChapters } from "../../stores/projects/volumes.ts";
import { useUi } from "../../stores/ui/ui.ts";
import { WRITER_STEPS } from "./writerSteps.ts";

interface ScriptWriter {
  /** "work" writes into the chosen work; "free" has none and writes nowhere. */
  mode: "work" | "free";
  step: WriterStepId;
  /** Also in free mode the work to come back to. */
  projectId: string;
  /** The chapter chosen last, by work. */
  chapterIds: Readonly<Record<string, string>>;
  /** How far the chosen work is; "missing" also when it couldn't be read. */
  reading: "loading" | "open" | "missing";
  /** The list of works has been read once, or has failed to be. */
  isListed: boolean;
}

export const useScriptWriter = create<ScriptWriter>(() => ({
  mode: "free",
  step: "diagnose",
  projectId: "",
  chapterIds: {},
  reading: "missing",
  isListed: false,
}));

/** Nobody knows yet what the creator will be working on. */
export const isOpening = ({ isListed, mode, reading }: ScriptWriter) =>
  !isListed || (mode === "work" && reading === "loading");

const { getState: writer, setState } = useScriptWriter;
const { toast } = useUi.getState();

/** In the order of the choice. */
const listedWorks = () => sortStudioBriefs(useProjects.getState().briefs);

/** The open work and its chosen chapter, as they are stored now; neither in free mode. */
export function openWork(
  { mode, projectId, reading, chapterIds }: ScriptWriter,
  details: Readonly<Record<string, Project>>,
): { project: Project | null; chapter: Chapter | null } {
  const project = (mode === "work" && reading === "open" && details[projectId]) || null;
  const chapters = project ? flattenChapters(project).map(({ chapter }) => chapter) : [];
  const chapter = chapters.find(({ id }) => id === chapterIds[projectId]) ?? chapters[0] ?? null;
  return { project, chapter };
}

export function useOpenWork() {
  const state = useScriptWriter();
  const details = useProjects((projects) => projects.details);
  return openWork(state, details);
}

/** Counts what the creator and the address have asked for: an earlier answer comes too late. */
let reads = 0;

async function openProject(projectId: string): Promise<void> {
  reads += 1;
  const read = reads;
  setState({ mode: "work", projectId, reading: "loading" });
  rememberWork(projectId);
  const project = await useProjects.getState().loadDetail(projectId, true);
  if (read === reads) setState({ reading: project ? "open" : "missing" });
}

/** Begins a visit: with the work and the step that the address names, else with the last or first work. */
export async function enterWriter(): Promise<void> {
  const [projectId, step] = useRoute.getState().params;
  const read = reads;
  setState({
    mode: projectId ? "work" : "free",
    step: stepNamed(step) ?? (projectId ? "parse" : "diagnose"),
    projectId: projectId ?? "",
    reading: "missing",
    isListed: false,
  });
  if (projectId) void openProject(projectId);
  await useProjects.getState().loadBriefs();
  setState({ isListed: true });
  if (useProjects.getState().briefsFailed) toast("作品列表加载失败", "error");
  const works = listedWorks();
  const work = works.find(({ id }) => id === useStudioWork.getState().projectId) ?? works[0];
  if (read === reads && work) chooseWork(work.id);
}

/** Another address while the page stays open. */
export function followAddress([projectId, step]: readonly string[]): void {
  if (!projectId) return;
  const named = stepNamed(step);
  if (named) showStep(named);
  const { mode, projectId: openId } = writer();
  if (mode === "free" || projectId !== openId) void openProject(projectId);
}

function stepNamed(name: string | undefined): WriterStepId | undefined {
  return WRITER_STEPS.find(({ id }) => id === name)?.id;
}

export function showStep(step: WriterStepId): void {
  setState({ step });
}

export function chooseWork(projectId: string): void {
  showStep("parse");
  void openProject(projectId);
}

export function chooseChapter(chapterId: string): void {
  setState(({ projectId, chapterIds }) => ({
    chapterIds: { ...chapterIds, [projectId]: chapterId },
  }));
}

export function toWorkMode(): void {
  if (writer().mode === "work") return;
  const projectId = writer().projectId || listedWorks()[0]?.id;
  if (!projectId) {
    toast("还没有作品，先新建一部短剧 / 漫剧", "info");
    return;
  }
  chooseWork(projectId);
  toast("已切换到作品模式", "info");
}

export function toFreeMode(): void {
  const { mode, isListed } = writer();
  if (mode === "free" && isListed) return;
  reads += 1;
  setState({ mode: "free", step: "diagnose", reading: "missing" });
  toast("已进入自由剧本模式：四个 AI 工具可直接使用，不写回作品", "info");
}
