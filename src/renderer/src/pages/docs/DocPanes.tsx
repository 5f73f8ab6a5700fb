import { useRef } from "react";
import styles from "./DocPanes.module.css";
import { PaneSplitter } from "./PaneSplitter.tsx";
import { useDocs } from "./useDocs.ts";
import { WorkspacePane } from "./WorkspacePane.tsx";

export function DocPanes() {
  const split = useDocs((state) => state.split);
  const ratio = useDocs((state) => state.splitRatio);
  const area = useRef<HTMLDivElement>(null);
  const columns = split
    ? `minmax(0, ${ratio}fr) auto minmax(0, ${100 - ratio}fr)`
    : "minmax(0, 1fr)";
  return (
    <div ref={area} className={styles.panes} style={{ gridTemplateColumns: columns }}>
      <WorkspacePane side="a" />
      {split && <PaneSplitter area={area} />}
      {split && <WorkspacePane side="b" />}
    </div>
  );
}
