import { type RefObject, useEffect, useLayoutEffect, useRef } from "react";
import type { Project } from "../../../../shared/types/project.ts";
import { OpenProject } from "../../shell/ProjectPage.tsx";
import { DocDialogs } from "./DocDialogs.tsx";
import { DocPanes } from "./DocPanes.tsx";
import { DocsToolbar } from "./DocsToolbar.tsx";
import { FileTree } from "./FileTree.tsx";
import styles from "./StudioDocs.module.css";
import { useDocs } from "./useDocs.ts";

/** A work's Markdown documents, one or two of them on the desk at a time. */
export function StudioDocs({ projectId }: { projectId: string }) {
  return (
    <OpenProject projectId={projectId} loadingLabel="正在载入工作区文件…">
      {(project) => <Desk project={project} />}
    </OpenProject>
  );
}

function Desk({ project }: { project: Project }) {
  const isEntered = useDocs((state) => state.project === project);
  const desk = useRef<HTMLDivElement>(null);
  useSaveKey(desk);

  useLayoutEffect(() => {
    const { enter, leave } = useDocs.getState();
    enter(project);
    return leave;
  }, [project]);

  return (
    <div ref={desk} className={styles.desk}>
      {isEntered && (
        <>
          <FileTree />
          <div className={styles.main}>
            <DocsToolbar />
            <DocPanes />
          </div>
          <DocDialogs />
        </>
      )}
    </div>
  );
}

/** Works while the focus is on the desk or nowhere; a dialog's or a neighbour's key is its own. */
function useSaveKey(desk: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      const { key, ctrlKey, metaKey, altKey, shiftKey } = event;
      const isSave = (ctrlKey || metaKey) && !altKey && !shiftKey && key.toLowerCase() === "s";
      if (!isSave) return;
      const focused = document.activeElement;
      const isHere = desk.current?.contains(focused) || focused?.contains(desk.current);
      if (!isHere) return;
      event.preventDefault();
      void useDocs.getState().saveNow();
    };
    window.addEventListener("keydown", onKeyDown);
    return () => window.removeEventListener("keydown", onKeyDown);
  }, [desk]);
}
