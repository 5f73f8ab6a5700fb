/*
 * Makes a novel through the app's own calls and fills its first chapter until the project has
 * about the size asked for.
 */
import type { App } from "../window/launch.ts";

const LONG_TEXT = "夜色漫过海面，守灯人又添了一勺油。\n";

/** A project whose file has about this size; answers its id. */
export async function createProject({ page }: App, bytes: number): Promise<string> {
  // `repeat` drops the fraction: the line takes 52 bytes, so 300,000 bytes make 5,769 copies, or
  // 299,988 bytes.
  const content = LONG_TEXT.repeat(bytes / Buffer.byteLength(LONG_TEXT));
  return page.evaluate(async (text) => {
    const { id, volumes } = await api.projects.create({
      kind: "novel",
      title: "测量用的作品",
      premise: "",
      target: {},
    });
    const chapterId = volumes[0]?.chapters[0]?.id ?? "";
    await api.projects.updateChapter(id, chapterId, { content: text });
    return id;
  }, content);
}
