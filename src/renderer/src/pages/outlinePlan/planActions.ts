import { NO_OUTLINE } from "../../../../shared/work/chapterState.ts";
import { editVolumes } from "../../stores/projects/editVolumes.ts";
import { appendChapterToVolume, makeChapter, makeVolume } from "../../stores/projects/volumes.ts";
import { useUi } from "../../stores/ui/ui.ts";
import { editSynopsis } from "./synopsisEdit.ts";

const { toast } = useUi.getState();

export async function addVolume(projectId: string): Promise<void> {
  const project = await editVolumes(projectId, (volumes) => {
    const order = volumes.length + 1;
    return [...volumes, makeVolume({ title: `第${order}卷`, order, premise: NO_OUTLINE })];
  });
  if (project) toast("已新增卷", "success");
  else toast("新增卷失败", "error");
}

export async function addChapter(projectId: string, volumeId: string): Promise<void> {
  const project = await editVolumes(projectId, (volumes) =>
    appendChapterToVolume(volumes, volumeId, (order) =>
      makeChapter("new-chap-", { title: `第${order}章`, order }),
    ),
  );
  const added = project?.volumes.find(({ id }) => id === volumeId)?.chapters.at(-1);
  if (!added) {
    toast("新增章节失败", "error");
    return;
  }
  toast("已新增章节，点梗概即可编辑", "success");
  await editSynopsis(projectId, added);
}
