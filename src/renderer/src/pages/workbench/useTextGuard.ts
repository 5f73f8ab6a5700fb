import { useEffect } from "react";
import { guardRoute } from "../../shell/router.ts";
import { saveBeforeLeaving } from "../../stores/projects/leaving.ts";
import { useChapterEditor } from "./chapterEditor.ts";

/** Nobody leaves the page, and no window closes, before the open chapter's text is on its way. */
export function useTextGuard(): void {
  useEffect(() => {
    const editor = useChapterEditor.getState;
    const release = guardRoute(({ page, params: [projectId, chapterId] }) => {
      const { dirty, projectId: openProject, selectedId, settle, open } = editor();
      const isStaying =
        page === "workbench" &&
        projectId === openProject &&
        (!chapterId || chapterId === selectedId);
      // Whoever was about to leave has come back.
      if (isStaying) open(selectedId);
      if (!dirty || isStaying) return true;
      return settle().then(
        (isSettled) => isSettled || `#/workbench/${openProject}/${editor().selectedId}`,
      );
    });
    const forget = saveBeforeLeaving({
      flush: () => editor().flush(),
      hasFailed: () => editor().dirty && editor().saveFailed,
    });
    return () => {
      release();
      forget();
      editor().leave();
    };
  }, []);
}
