import { RotateCw } from "lucide-react";
import { useEffect } from "react";
import { PROJECT_KIND_META } from "../../../../shared/kinds.ts";
import { go, useRoute } from "../../shell/router.ts";
import { SubPanel } from "../../shell/SubPanel.tsx";
import { useProjects } from "../../stores/projects/projects.ts";
import { useTimeAgo } from "../../text/useTimeAgo.ts";
import { appearAfter } from "../../widgets/appearAfter.ts";
import { IconButton } from "../../widgets/IconButton.tsx";
import { KindTile } from "../../widgets/KindBadge.tsx";
import { Row } from "../../widgets/Row.tsx";
import { useLongList } from "../../widgets/useLongList.ts";
import { useShownLoading } from "../../widgets/useShownLoading.ts";
import styles from "./ProjectListPanel.module.css";

/** The projects beside the projects page; beside the workbench the way to another one. */
export default function ProjectListPanel() {
  const timeAgo = useTimeAgo();
  const briefs = useProjects((state) => state.briefs);
  const shown = useLongList(briefs);
  const hasFailed = useProjects((state) => state.briefsFailed);
  const reload = useProjects((state) => state.briefsReloadNeeded);
  const loading = useShownLoading(
    useProjects((state) => state.briefsLoading),
    briefs.length === 0,
  );
  const openId = useRoute(({ page, params }) => (page === "workbench" ? params[0] : undefined));

  useEffect(() => reload(), [reload]);

  return (
    <SubPanel
      title="作品"
      besideText={openId !== undefined}
      actions={
        <IconButton
          size="sm"
          icon={<RotateCw />}
          label="刷新作品列表"
          title="刷新列表"
          onClick={reload}
        />
      }
    >
      {loading && <p className={styles.note}>正在载入…</p>}
      {!loading && briefs.length === 0 && (
        <p className={styles.note}>
          {hasFailed ? "作品列表加载失败" : "还没有作品。点击主区「新建作品」开始。"}
        </p>
      )}
      {!loading &&
        shown.map(({ id, kind, title, chapterCount, updatedAt }, place) => (
          <Row
            key={id}
            className={styles.entry}
            style={appearAfter(place, 35)}
            icon={<KindTile kind={kind} />}
            title={title}
            detail={`${chapterCount} ${PROJECT_KIND_META[kind]?.unit ?? ""} · ${timeAgo(updatedAt)}`}
            tooltip={title}
            current={id === openId}
            onPress={() => go.workbench(id)}
          />
        ))}
    </SubPanel>
  );
}
