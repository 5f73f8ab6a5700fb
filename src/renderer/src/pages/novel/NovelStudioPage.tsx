import { Lightbulb, Plus } from "lucide-react";
import { useEffect, useState } from "react";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { Button } from "../../widgets/Button.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { PageHeader } from "../../widgets/PageHeader.tsx";
import { useShownLoading } from "../../widgets/useShownLoading.ts";
import { NewNovelDialog } from "./NewNovelDialog.tsx";
import { NovelList } from "./NovelList.tsx";
import styles from "./NovelStudioPage.module.css";
import { NovelTools } from "./NovelTools.tsx";
import { NovelTotals } from "./NovelTotals.tsx";

export default function NovelStudioPage() {
  const { briefs, briefsLoading, briefsFailed, loadBriefs } = useProjects();
  const loading = useShownLoading(briefsLoading, briefs.length === 0);
  const [isCreating, setIsCreating] = useState(false);
  const toast = useToast();
  const novels = briefs.filter(({ kind }) => kind === "novel");
  const isUnknown = briefsFailed && briefs.length === 0;

  useEffect(() => {
    void loadBriefs().then(() => {
      if (useProjects.getState().briefsFailed) toast("作品列表加载失败", "error");
    });
  }, [loadBriefs, toast]);

  return (
    <PageFrame
      className={styles.page}
      header={
        <PageHeader
          eyebrow={`功能区 · ${PAGE_LABEL.novel}`}
          title="把灵感写成长篇"
          desc="作品与章节管理的入口：看进度、回到工坊继续写，或借用小说大师工具推进大纲与润色。"
          actions={
            <>
              <Button icon={<Lightbulb />} onClick={go.idea}>
                从灵感开始
              </Button>
              <Button variant="primary" icon={<Plus />} onClick={() => setIsCreating(true)}>
                新建小说
              </Button>
            </>
          }
        />
      }
    >
      <NovelTotals novels={loading || isUnknown ? null : novels} />
      <NovelList
        novels={novels}
        loading={loading}
        failed={isUnknown}
        onRetry={loadBriefs}
        onCreate={() => setIsCreating(true)}
      />
      <NovelTools />
      {isCreating && <NewNovelDialog onClose={() => setIsCreating(false)} />}
    </PageFrame>
  );
}
