import { EXPORT_CANCELLED } from "../../../../shared/exportCancelled.ts";
import { messageOf } from "../../../../shared/messageOf.ts";
import type { PipelineRequest } from "../../../../shared/types/pipeline.ts";
import type { ChapterStatus } from "../../../../shared/types/project.ts";
import { endRunsOn, usePipelines } from "../../stores/pipelines/pipelines.ts";
import { editVolumes } from "../../stores/projects/editVolumes.ts";
import { premiseSaver } from "../../stores/projects/premise.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { useUi } from "../../stores/ui/ui.ts";
import { useChapterEditor } from "./chapterEditor.ts";
import { withNewChapter, withNewVolume, withoutChapter } from "./volumeEdits.ts";

const { toast } = useUi.getState();
const NOT_ADDED = "添加失败，请重试";

export async function addVolume(projectId: string): Promise<void> {
  const project = await editVolumes(projectId, withNewVolume);
  if (project) toast("已添加卷", "success");
  else toast(NOT_ADDED, "error");
}

/** The new chapter's id, or null when it wasn't stored. */
export async function addChapter(projectId: string, volumeId: string): Promise<string | null> {
  const project = await editVolumes(projectId, (volumes, kind) =>
    withNewChapter(volumes, volumeId, kind),
  );
  if (!project) {
    toast(NOT_ADDED, "error");
    return null;
  }
  toast("已添加章节", "success");
  return project.volumes.find(({ id }) => id === volumeId)?.chapters.at(-1)?.id ?? null;
}

export async function removeChapter(projectId: string, chapterId: string): Promise<boolean> {
  // A later save of its text would bring the chapter back.
  await useChapterEditor.getState().flush();
  const project = await editVolumes(projectId, (volumes) => withoutChapter(volumes, chapterId));
  if (project) {
    endRunsOn(chapterId);
    toast("章节已删除", "info");
  } else toast("删除失败，请重试", "error");
  return project !== null;
}

/** Shows at once and is stored alone, without the editor's text. */
export async function setChapterStatus(
  projectId: string,
  chapterId: string,
  status: ChapterStatus,
): Promise<void> {
  const { patchChapterLocal, updateChapter } = useProjects.getState();
  patchChapterLocal(projectId, chapterId, { status });
  if (!(await updateChapter(projectId, chapterId, { status }))) toast("状态更新失败", "error");
}

export async function exportMarkdown(projectId: string): Promise<void> {
  try {
    await useChapterEditor.getState().flush();
    const path = await useProjects.getState().export(projectId, "md");
    toast(`已导出：${path}`, "success");
  } catch (error) {
    const reason = messageOf(error);
    if (reason !== EXPORT_CANCELLED) toast(`导出失败：${reason}`, "error");
  }
}

/** The run's request id, or null when it hasn't started. */
export async function startRun(request: PipelineRequest, label: string): Promise<string | null> {
  // What is being typed counts among what stands there. Saved after the start, it would count as written
  // against this run.
  await Promise.all([useChapterEditor.getState().flush(), premiseSaver.flush(request.projectId)]);
  return usePipelines.getState().run(request, label);
}
