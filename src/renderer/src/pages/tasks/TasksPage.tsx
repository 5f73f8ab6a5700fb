import {
  ChevronRight,
  FolderOpen,
  ListChecks,
  type LucideIcon,
  MessageSquare,
  RotateCw,
  Video,
} from "lucide-react";
import { memo, useCallback, useEffect, useState } from "react";
import { api } from "../../api/bridge.ts";
import { go } from "../../shell/router.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Chip } from "../../widgets/Chip.tsx";
import { EmptyState, PageLoading } from "../../widgets/EmptyState.tsx";
import { IconTile } from "../../widgets/IconTile.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { PageHeader } from "../../widgets/PageHeader.tsx";
import { Row } from "../../widgets/Row.tsx";
import type { Tone } from "../../widgets/tone.ts";
import { useLongList } from "../../widgets/useLongList.ts";
import { useShownLoading } from "../../widgets/useShownLoading.ts";
import styles from "./TasksPage.module.css";
import { projectRow, sessionRow, type TaskKind, type TaskRow, videoRow } from "./taskRows.ts";

type Tab = "all" | TaskKind;

const TABS: { id: Tab; label: string }[] = [
  { id: "all", label: "全部" },
  { id: "chat", label: "对话任务" },
  { id: "video", label: "视频任务" },
  { id: "project", label: "作品" },
];

const KINDS: Record<TaskKind, { icon: LucideIcon; tone: Tone; open?: (id: string) => void }> = {
  chat: { icon: MessageSquare, tone: "primary", open: go.chat },
  video: { icon: Video, tone: "secondary" },
  project: { icon: FolderOpen, tone: "gold", open: (id) => go.workbench(id) },
};

/** In the order of the groups. A source that fails is empty. */
async function loadRows(): Promise<TaskRow[]> {
  const none = () => [];
  const [sessions, videos, projects] = await Promise.all([
    api.sessions.briefs().catch(none),
    api.doubao.tasks().catch(none),
    api.projects.list().catch(none),
  ]);
  return [...sessions.map(sessionRow), ...videos.map(videoRow), ...projects.map(projectRow)];
}

export default function TasksPage() {
  const [tab, setTab] = useState<Tab>("all");
  const [rows, setRows] = useState<TaskRow[]>([]);
  const [loading, setLoading] = useState(true);

  const load = useCallback(async () => {
    setLoading(true);
    setRows(await loadRows());
    setLoading(false);
  }, []);

  useEffect(() => {
    void load();
  }, [load]);

  const rowsOf = (id: Tab) => rows.filter(({ kind }) => id === "all" || id === kind);
  const shown = useLongList(rowsOf(tab));
  return (
    <PageFrame
      className={styles.tasks}
      header={
        <PageHeader
          title="任务记录"
          desc="对话、视频生成与作品的最近活动，可快速回到对应工作区。"
          actions={
            <Button icon={<RotateCw />} disabled={loading} onClick={load}>
              刷新
            </Button>
          }
        />
      }
    >
      <div className={styles.tabs}>
        {TABS.map(({ id, label }) => (
          <Chip key={id} pressed={id === tab} count={rowsOf(id).length} onClick={() => setTab(id)}>
            {label}
          </Chip>
        ))}
      </div>
      {useShownLoading(loading, rows.length === 0) ? (
        <div className={styles.instead}>
          <PageLoading />
        </div>
      ) : shown.length === 0 ? (
        <div className={styles.instead}>
          <EmptyState
            icon={<ListChecks size={24} />}
            title="暂无任务"
            desc="从「对话」或「ridu」开始一次创作，任务会出现在这里。"
            action={
              <>
                <Button onClick={() => go.chat()}>去对话</Button>
                <Button onClick={go.comic}>去ridu</Button>
              </>
            }
          />
        </div>
      ) : (
        <div>
          {shown.map((row) => (
            <TaskRowView key={`${row.kind}/${row.id}`} row={row} />
          ))}
        </div>
      )}
    </PageFrame>
  );
}

/** Drawn again only when its own row changes: there may be a thousand. */
const TaskRowView = memo(function TaskRowView({
  row: { kind, id, title, detail, status },
}: {
  row: TaskRow;
}) {
  const { icon: Icon, tone, open } = KINDS[kind];
  return (
    <Row
      className={styles.row}
      icon={<IconTile icon={<Icon />} tone={tone} />}
      title={title}
      detail={detail}
      tooltip={title}
      trailing={
        <>
          <Badge tone={status.tone}>{status.label}</Badge>
          {open && <ChevronRight className={styles.arrow} aria-hidden />}
        </>
      }
      onPress={open && (() => open(id))}
    />
  );
});
