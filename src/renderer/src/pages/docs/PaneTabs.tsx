import { X } from "lucide-react";
import { useEffect, useRef } from "react";
import type { WorkspaceDoc } from "../../../../shared/types/workspace.ts";
import { moveFocusByArrows } from "../../widgets/arrowKeys.ts";
import { IconButton } from "../../widgets/IconButton.tsx";
import { titleOf } from "./docKinds.ts";
import styles from "./PaneTabs.module.css";

export function PaneTabs({
  label,
  mark,
  docs,
  activeId,
  onActivate,
  onClose,
}: {
  /** The accessible name. */
  label: string;
  /** At the row's end: which pane this is. */
  mark?: string;
  docs: WorkspaceDoc[];
  activeId: string | null;
  onActivate: (id: string) => void;
  onClose: (id: string) => void;
}) {
  const row = useRef<HTMLDivElement>(null);

  // In a pane that gets narrower, too.
  useEffect(() => {
    const tab = activeId && row.current?.querySelector("[aria-selected=true]")?.parentElement;
    if (!row.current || !tab) return;
    const observer = new ResizeObserver(() =>
      tab.scrollIntoView({ block: "nearest", inline: "nearest" }),
    );
    observer.observe(row.current);
    return () => observer.disconnect();
  }, [activeId]);

  return (
    <div className={styles.strip}>
      <div
        ref={row}
        className={styles.tabs}
        role="tablist"
        aria-label={label}
        onKeyDown={(event) => moveFocusByArrows(event, "[role=tab]", "row")?.click()}
      >
        {docs.map((doc) => {
          const { id } = doc;
          const title = titleOf(doc);
          return (
            <div key={id} role="presentation" className={styles.tab}>
              <button
                type="button"
                role="tab"
                aria-selected={id === activeId}
                tabIndex={id === activeId ? 0 : -1}
                title={title}
                onClick={() => onActivate(id)}
              >
                <i />
                <span>{title}</span>
              </button>
              <IconButton
                size="sm"
                icon={<X />}
                label={`关闭 ${title}`}
                title="关闭标签"
                tabIndex={-1}
                onClick={() => onClose(id)}
                onKeyDown={(event) => event.stopPropagation()}
              />
            </div>
          );
        })}
      </div>
      {mark && <span className={styles.mark}>{mark}</span>}
    </div>
  );
}
