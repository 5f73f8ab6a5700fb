import { messageOf } from "../../../../shared/messageOf.ts";
import { changeVideoTask, finishedAt } from "../../stores/doubao/videoTasks.ts";
import { useUi } from "../../stores/ui/ui.ts";

/** Notes where a finished video is, whichever page asked for it; answers whether that is stored. */
export async function fillPlace(taskId: string, typed: string): Promise<boolean> {
  const { toast } = useUi.getState();
  const place = typed.trim();
  if (!place) {
    toast("请粘贴视频链接或本地路径", "error");
    return false;
  }
  try {
    await changeVideoTask(taskId, finishedAt(place));
    toast("已回填视频链接", "success");
    return true;
  } catch (error) {
    toast(messageOf(error, "回填失败"), "error");
    return false;
  }
}
