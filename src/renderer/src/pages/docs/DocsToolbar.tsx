import { Columns2, Save } from "lucide-react";
import type { ReactNode } from "react";
import { useStore } from "zustand";
import { SAVE_SHORTCUT } from "../../browser/platform.ts";
import { SaveBadge } from "../../shell/SaveBadge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { SegmentedControl } from "../../widgets/SegmentedControl.tsx";
import type { Missing } from "../../widgets/useMissing.tsx";
import { useShownLoading } from "../../widgets/useShownLoading.ts";
import { CharCount } from "./DocCounts.tsx";
import styles from "./DocsToolbar.module.css";
import { DOC_KIND_META, kindOf, textOf, titleOf } from "./docKinds.ts";
import { docsSaver } from "./docsSaver.ts";
import { currentDoc, type DocMode, useDocs } from "./useDocs.ts";

const MODES: { value: DocMode; label: ReactNode }[] = [
  {
    value: "rich",
    label: <span title="富文本：纸面编辑 + Markdown 预览">富文本</span>,
  },
  {
    value: "source",
    label: <span title="源码：等宽 Markdown textarea">源码</span>,
  },
];

const NO_DOCS = "还没有文档，请先新建一个";

export function DocsToolbar() {
  const count = useDocs(({ docs }) => docs.length);
  const split = useDocs((state) => state.split);
  const mode = useDocs((state) => state.mode);
  const { toggleSplit, setMode, saveNow } = useDocs.getState();
  return (
    <header className={styles.bar}>
      <CurrentDoc />
      <SaveState />
      <div className={styles.controls}>
        <SegmentedControl label="编辑视图" segments={MODES} value={mode} onChange={setMode} />
        <Button
          icon={<Columns2 />}
          missing={count === 0 && NO_DOCS}
          aria-pressed={split}
          title={split ? "关闭左右分屏" : "开启左右分屏"}
          onClick={toggleSplit}
        >
          分屏
        </Button>
        <SaveButton missing={count === 0 && NO_DOCS} onSave={saveNow} />
      </div>
    </header>
  );
}

function CurrentDoc() {
  const doc = useDocs(currentDoc);
  const count = useDocs(({ docs }) => docs.length);
  const split = useDocs((state) => state.split);
  if (!doc) {
    return (
      <div className={styles.current}>
        <h2>文档工作区</h2>
        <p>
          {count} 个文档 · {split ? "左右分屏" : "标签编辑"}
        </p>
      </div>
    );
  }
  return (
    <div className={styles.current}>
      <h2 title={titleOf(doc)}>{titleOf(doc)}</h2>
      <p>
        {DOC_KIND_META[kindOf(doc)].label} · <CharCount text={textOf(doc)} />
      </p>
    </div>
  );
}

function useSave() {
  const projectId = useDocs(({ project }) => project?.id ?? "");
  return useStore(docsSaver.saves, (saves) => saves[projectId]);
}

function SaveState() {
  const storedAt = useDocs((state) => state.storedAt);
  return <SaveBadge save={useSave()} storedAt={storedAt} draft="本地草稿" />;
}

function SaveButton({ missing, onSave }: { missing: Missing; onSave: () => unknown }) {
  const isSaving = useShownLoading(useSave()?.saving ?? false, false);
  return (
    <Button
      variant="primary"
      icon={<Save />}
      missing={missing}
      busy={isSaving}
      title={`立即保存（${SAVE_SHORTCUT}）`}
      onClick={onSave}
    >
      保存
    </Button>
  );
}
