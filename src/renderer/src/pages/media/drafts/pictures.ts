import { pictureRefusal } from "../../../../../shared/mediaTypes.ts";
import { messageOf } from "../../../../../shared/messageOf.ts";
import { api } from "../../../api/bridge.ts";
import { readFileAsDataUrl } from "../../../browser/readFileAsDataUrl.ts";
import { useUi } from "../../../stores/ui/ui.ts";
import { patchForm, useDraftEditor } from "./useDraftEditor.ts";

export const MAX_IMAGES = 9;
const MAX_IMAGE_BYTES = 2 * 2 ** 20;

const { getState: editor, setState } = useDraftEditor;
const { toast } = useUi.getState();

/** As many of the files as there is room for, in their order. */
export async function onPickImages(files: readonly File[]): Promise<void> {
  const { form, reading } = editor();
  if (!form || reading || files.length === 0) return;
  const room = MAX_IMAGES - form.images.length;
  if (room <= 0) {
    toast(`最多 ${MAX_IMAGES} 张配图`, "error");
    return;
  }
  setState({ reading: files });
  const read: string[] = [];
  for (const file of files.slice(0, room)) {
    const picture = await readPicture(file);
    if (picture) read.push(picture);
  }
  // The editor was closed meanwhile, and may hold another draft now.
  if (editor().reading !== files) {
    void api.publish.dropPictures(read);
    return;
  }
  setState({ reading: null });
  if (read.length === 0) return;
  patchForm({ images: [...(editor().form?.images ?? []), ...read] });
  toast(`已添加 ${read.length} 张配图（仅本地保存）`, "success");
}

async function readPicture(file: File): Promise<string | null> {
  const skip = (why: string) => {
    toast(`${file.name} ${why}，已跳过`, "error");
    return null;
  };
  const refusal = pictureRefusal(file);
  if (refusal) {
    toast(refusal, "error");
    return null;
  }
  if (!file.type.startsWith("image/")) return skip("不是图片");
  if (file.size > MAX_IMAGE_BYTES) return skip("超过 2MB");
  const dataUrl = await readFileAsDataUrl(file).catch(() => null);
  if (dataUrl === null) return skip("读取失败");
  return api.publish.keepPicture(dataUrl).catch((error) => skip(messageOf(error, "没有存上")));
}
