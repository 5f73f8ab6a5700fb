import { FileText } from "lucide-react";
import type { WorkspaceDoc } from "../../../../shared/types/workspace.ts";
import { localClock } from "../../text/format.ts";
import { Button } from "../../widgets/Button.tsx";
import { EmptyState } from "../../widgets/EmptyState.tsx";
import { CharCount, LineCount } from "./DocCounts.tsx";
import { DocEditor } from "./DocEditor.tsx";
import { DOC_KIND_META, kindOf, textOf } from "./docKinds.ts";
import { PaneTabs } from "./PaneTabs.tsx";
import { type DocMode, type PaneSide, useDocs } from "./useDocs.ts";
import styles from "./WorkspacePane.module.css";

const PANE: Record<PaneSide, { name: string; mark: string }> = {
  a: { name: "左窗格", mark: "左" },
  b: { name: "右窗格", mark: "右" },
};

export function WorkspacePane({ side }: { side: PaneSide }) {
  const docs = useDocs((state) => state.docs);
  const pane = useDocs(({ panes }) => panes[side]);
  const split = useDocs((state) => state.split);
  const isFocused = useDocs((state) => !state.split || state.activePane === side);
  const mode = useDocs((state) => state.mode);
  const { focusPane, openDocument, closeTab, ask } = useDocs.getState();
  const { name, mark } = PANE[side];
  const tabs = pane.tabs.flatMap((id) => docs.find((doc) => doc.id === id) ?? []);
  const doc = tabs.find(({ id }) => id === pane.activeId);
  return (
    <section
      className={styles.pane}
      aria-label={name}
      data-focused={(split && isFocused) || undefined}
      onMouseDownCapture={() => focusPane(side)}
      onFocusCapture={() => focusPane(side)}
    >
      <PaneTabs
        label={`${name}标签`}
        mark={split ? mark : undefined}
        docs={tabs}
        activeId={pane.activeId}
        onActivate={(id) => openDocument(id, side)}
        onClose={(id) => closeTab(id, side)}
      />
      {doc ? (
        <>
          <DocEditor key={doc.id} side={side} doc={doc} mode={mode} />
          <DocFacts doc={doc} mode={mode} />
        </>
      ) : (
        <div className={styles.empty}>
          <EmptyState
            icon={<FileText size={24} />}
            title="未打开文档"
            desc={
              split
                ? `${name}：从左侧文件树选择一个文档，或新建一篇做左右对照。`
                : "从左侧工作区文件选择一个文档，或新建一篇开始写作。"
            }
            action={<Button onClick={() => ask({ type: "new" })}>新建文档</Button>}
          />
        </div>
      )}
    </section>
  );
}

function DocFacts({ doc, mode }: { doc: WorkspaceDoc; mode: DocMode }) {
  const text = textOf(doc);
  return (
    <footer className={styles.facts}>
      <span>
        {DOC_KIND_META[kindOf(doc)].label} · <CharCount text={text} /> · <LineCount text={text} />
      </span>
      <span>
        Markdown · {mode === "rich" ? "富文本" : "源码"} · 更新 {localClock(doc.updatedAt) || "—"}
      </span>
    </footer>
  );
}
