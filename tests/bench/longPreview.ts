/*
 * Measures typing in a document whose preview beside the editor is one long list. `openLongList`
 * replaces the text of a new work's first document and leaves the caret in the editor, where
 * `longestWaitOfKeys` types.
 */
import type { App } from "../window/launch.ts";
import { longestWaitOfKeys } from "./longestWaitOfKeys.ts";
import type { Row } from "./rows.ts";

const TEXT = ".cm-content";

/** A document of one list, and the caret in its middle. */
async function openLongList({ page }: App): Promise<void> {
  await page.evaluate(async () => {
    const init = { kind: "novel", title: "长清单", premise: "", target: {} } as const;
    const { id, docs = [] } = await api.projects.create(init);
    const [doc] = docs;
    if (!doc) throw new Error("a new work has no document");
    const lines = Array.from({ length: 3000 }, (_, n) => `- 第${n}条：**灯塔**的灯芯添了油`);
    await api.projects.update(id, { docs: [{ ...doc, content: lines.join("\n") }] });
    location.hash = `#/docs/${id}`;
  });
  // An item in the preview shows that the list has been drawn; before that, its first drawing
  // could count as a wait for keys.
  await page.waitForSelector("[aria-label='Markdown 预览'] li");
  await page.click(TEXT);
}

export const LONG_PREVIEW: Row = {
  title: "打字时旁边是 3000 行清单的预览，最长的一次等待（目标 16）",
  prepare: openLongList,
  measure: ({ page }) => longestWaitOfKeys(page),
};
