import { ArrowRight, Clapperboard, LayoutGrid, Plus } from "lucide-react";
import { useEffect, useState } from "react";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { studioOption } from "../../stores/projects/studioBriefs.ts";
import { Button } from "../../widgets/Button.tsx";
import { EmptyCard } from "../../widgets/EmptyCard.tsx";
import { FailedState, PageLoading } from "../../widgets/EmptyState.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { PageHeader } from "../../widgets/PageHeader.tsx";
import { Select } from "../../widgets/Select.tsx";
import styles from "./ComicStudioPage.module.css";
import { ComicWork } from "./ComicWork.tsx";
import { CreateDramaDialog, type DramaKind } from "./CreateDramaDialog.tsx";
import { useComicStudio } from "./comicStudio.ts";

export default function ComicStudioPage() {
  const { briefs, projectId, shown, open, choose, setAssetsOpen } = useComicStudio();
  const project = useProjects(({ details }) =>
    shown.state === "work" ? details[shown.projectId] : undefined,
  );
  const [creating, setCreating] = useState<DramaKind | null>(null);

  useEffect(() => {
    void open();
    // An open library would be scrolled to as the next visit begins.
    return () => setAssetsOpen(false);
  }, [open, setAssetsOpen]);

  return (
    <>
      <PageFrame
        className={styles.page}
        header={
          <PageHeader
            eyebrow={`${PAGE_LABEL.comic} · 从一个故事到一部片子`}
            title={PAGE_LABEL.comic}
            desc="剧本 → 设定 → 分镜 → 视频，资产与镜头都留痕，随时回到任意一步继续。"
            actions={
              <>
                <Button icon={<Plus />} onClick={() => setCreating("short_drama")}>
                  新建短剧
                </Button>
                <Button icon={<Plus />} onClick={() => setCreating("comic_drama")}>
                  新建漫剧
                </Button>
              </>
            }
          />
        }
      >
        <div className={styles.bar}>
          <Select
            className={styles.choice}
            aria-label="选择漫剧作品"
            value={projectId}
            onChange={(id) => void choose(id)}
            options={[{ value: "", label: "选择作品…" }, ...briefs.map(studioOption)]}
          />
          <Button
            icon={<LayoutGrid />}
            missing={!project && "请先选择作品"}
            onClick={() => project && go.canvas(project.id)}
          >
            打开画布
          </Button>
          <Button
            variant={project ? "primary" : "plain"}
            endIcon={<ArrowRight />}
            missing={!project && "请先选择作品"}
            onClick={() => project && go.scriptWriter(project.id, "parse")}
          >
            开始创作
          </Button>
        </div>

        {project ? (
          <ComicWork project={project} />
        ) : shown.state === "loading" ? (
          <div className={styles.instead}>
            <PageLoading label="加载漫剧作品…" />
          </div>
        ) : shown.state === "failed" ? (
          <div className={styles.instead}>
            <FailedState title={shown.message} onRetry={() => void open()} />
          </div>
        ) : (
          <EmptyCard
            icon={<Clapperboard aria-hidden />}
            title="还没有漫剧作品"
            desc="新建一部短剧或漫剧，上传剧本后 AI 会帮你拆场、做设定、出分镜、生成视频。"
            action={
              <>
                <Button variant="primary" onClick={() => setCreating("short_drama")}>
                  新建短剧
                </Button>
                <Button onClick={() => setCreating("comic_drama")}>新建漫剧</Button>
                <Button variant="quiet" onClick={go.projects}>
                  全部作品
                </Button>
              </>
            }
          />
        )}
      </PageFrame>
      {creating && <CreateDramaDialog firstKind={creating} onClose={() => setCreating(null)} />}
    </>
  );
}
