import { X } from "lucide-react";
import { useEffect, useRef } from "react";
import type { WorkspaceDoc } from "../../../../shared/types/workspace.ts";
import { moveFocusByArrows } from "../../widgets/arrowKeys.ts";
import { IconButton } from "../../widgets/IconButton.tsx";
import { useFocusBeside } from "../../widgets/useFocusReturn.ts";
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
        {docs.map((doc) => (
          <PaneTab
            key={doc.id}
            title={titleOf(doc)}
            isActive={doc.id === activeId}
            onActivate={() => onActivate(doc.id)}
            onClose={() => onClose(doc.id)}
          />
        ))}
      </div>
      {mark && <span className={styles.mark}>{mark}</span>}
    </div>
  );
}

function PaneTab({
  title,
  isActive,
  onActivate,
  onClose,
}: {
  title: string;
  isActive: boolean;
  onActivate: () => void;
  onClose: () => void;
}) {
  useFocusBeside();
  const tabIndex = isActive ? 0 : -1;
  return (
    <div role="presentation" className={styles.tab}>
      <button
        type="button"
        role="tab"
        aria-selected={isActive}
        tabIndex={tabIndex}
        title={title}
        onClick={onActivate}
      >
        <i />
        <span>{title}</span>
      </button>
      <IconButton
        size="sm"
        icon={<X />}
        label={`关闭 ${title}`}
        title="关闭标签"
        tabIndex={tabIndex}
        onClick={onClose}
        onKeyDown={(event) => event.stopPropagation()}
      />
    </div>
  );
}
