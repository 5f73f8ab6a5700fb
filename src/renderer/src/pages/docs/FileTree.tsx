import {
  ChevronDown,
  ChevronRight,
  FilePlus,
  FileText,
  Folder,
  FolderOpen,
  PencilLine,
  RotateCw,
  Search,
  Trash2,
} from "lucide-react";
import { memo } from "react";
import type { DocKind, WorkspaceDoc } from "../../../../shared/types/workspace.ts";
import { localClock } from "../../text/format.ts";
import { Button } from "../../widgets/Button.tsx";
import { IconButton } from "../../widgets/IconButton.tsx";
import { Row } from "../../widgets/Row.tsx";
import { SearchField } from "../../widgets/SearchField.tsx";
import { KIND_ICON } from "./docKindIcons.tsx";
import { DOC_KIND_META, DOC_KIND_ORDER, kindOf, titleOf } from "./docKinds.ts";
import { filterDocs } from "./docList.ts";
import styles from "./FileTree.module.css";
import { currentDoc, docsOfKind, useDocs } from "./useDocs.ts";

export function FileTree() {
  const docs = useDocs((state) => state.docs);
  const query = useDocs((state) => state.query);
  const refreshing = useDocs((state) => state.refreshing);
  const { ask, refresh, search } = useDocs.getState();
  const matches = filterDocs(docs, query);
  return (
    <aside className={styles.tree} aria-label="工作区文件">
      <header className={styles.head}>
        <h2>工作区文件</h2>
        <IconButton
          size="sm"
          icon={<FilePlus />}
          label="新建文档"
          onClick={() => ask({ type: "new" })}
        />
        <IconButton
          size="sm"
          icon={<RotateCw />}
          label="刷新工作区文件"
          busy={refreshing}
          onClick={refresh}
        />
      </header>
      <div className={styles.search}>
        <SearchField
          value={query}
          onChange={search}
          onClear={() => search("")}
          label="搜索工作区文件"
          placeholder="搜索文件…"
        />
      </div>
      <div className={styles.body}>
        {docs.length === 0 && (
          <div className={styles.none}>
            <FileText size={24} aria-hidden />
            <p>工作区还没有文档</p>
            <Button size="sm" onClick={() => ask({ type: "new" })}>
              新建第一篇
            </Button>
          </div>
        )}
        {docs.length > 0 && matches.length === 0 && (
          <div className={styles.none}>
            <Search size={24} aria-hidden />
            <p>没有匹配「{query.trim()}」的文件</p>
            <Button size="sm" onClick={() => search("")}>
              清空搜索
            </Button>
          </div>
        )}
        {DOC_KIND_ORDER.map((kind) => (
          <KindGroup
            key={kind}
            kind={kind}
            docs={docsOfKind(matches, kind)}
            isSearch={query.trim() !== ""}
          />
        ))}
      </div>
      <footer className={styles.foot}>
        <span>{docs.length} 个文档</span>
        <span>Markdown · 自动保存</span>
      </footer>
    </aside>
  );
}

function KindGroup({
  kind,
  docs,
  isSearch,
}: {
  kind: DocKind;
  docs: WorkspaceDoc[];
  /** Shows the group open, whatever the creator folded. */
  isSearch: boolean;
}) {
  const isFolded = useDocs(({ folded }) => folded[kind] ?? false) && !isSearch;
  const currentId = useDocs((state) => currentDoc(state)?.id);
  const { a, b } = useDocs((state) => state.panes);
  const split = useDocs((state) => state.split);
  const { label, hint } = DOC_KIND_META[kind];
  if (docs.length === 0) return null;
  return (
    <section>
      <button
        type="button"
        className={styles.kind}
        title={hint}
        aria-expanded={!isFolded}
        onClick={() => useDocs.getState().toggleFolded(kind)}
      >
        {isFolded ? <ChevronRight size={14} /> : <ChevronDown size={14} />}
        {isFolded ? <Folder size={14} /> : <FolderOpen size={14} />}
        {label}
        <span className={styles.rule} />
        <span className={styles.count}>{docs.length}</span>
      </button>
      {!isFolded &&
        docs.map((doc) => (
          <DocRow
            key={doc.id}
            doc={doc}
            isOpen={a.tabs.includes(doc.id) || (split && b.tabs.includes(doc.id))}
            isCurrent={doc.id === currentId}
          />
        ))}
    </section>
  );
}

const DocRow = memo(function DocRow({
  doc,
  isOpen,
  isCurrent,
}: {
  doc: WorkspaceDoc;
  isOpen: boolean;
  isCurrent: boolean;
}) {
  const { openDocument, ask } = useDocs.getState();
  const title = titleOf(doc);
  const kind = kindOf(doc);
  const Icon = KIND_ICON[kind];
  return (
    <Row
      className={styles.doc}
      icon={<Icon aria-hidden />}
      title={title}
      tooltip={`${title}\n${DOC_KIND_META[kind].label} · 更新于 ${localClock(doc.updatedAt) || "—"}`}
      current={isCurrent}
      trailing={isOpen && <span className={styles.open} role="img" aria-label="已打开" />}
      onPress={() => openDocument(doc.id)}
      actions={
        <>
          <IconButton
            size="sm"
            icon={<PencilLine />}
            label={`重命名 ${title}`}
            title="重命名"
            onClick={() => ask({ type: "rename", doc })}
          />
          <IconButton
            size="sm"
            tone="danger"
            icon={<Trash2 />}
            label={`删除 ${title}`}
            title="删除"
            onClick={() => ask({ type: "delete", doc })}
          />
        </>
      }
    />
  );
});
