/*
 * Lays out the media studio: totals, radar with analysis, publishing queue and platform cards,
 * with drawers and dialogs mounted on top when there is something to show. Topics, drafts and the
 * composer live in shared stores, which the panels read for themselves, so little is passed down.
 * The page itself holds only the draft about to be published and the way from the empty queue back
 * to the radar.
 */
import { Plus, Store } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import type { PublishDraft } from "../../../../shared/types/publish.ts";
import { scrollToStart } from "../../browser/scrollToStart.ts";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { PageHeader } from "../../widgets/PageHeader.tsx";
import { SideColumn } from "../../widgets/SideColumn.tsx";
import { AnalysisPanel } from "./analysis/AnalysisPanel.tsx";
import { TopicDrawer } from "./analysis/TopicDrawer.tsx";
import { ComposerDialog } from "./composer/ComposerDialog.tsx";
import { useComposer } from "./composer/useComposer.ts";
import { DraftEditor } from "./drafts/DraftEditor.tsx";
import { openNewDraft } from "./drafts/useDraftEditor.ts";
import { enterDrafts } from "./drafts/useDrafts.ts";
import styles from "./MediaStudioPage.module.css";
import { Overview } from "./Overview.tsx";
import { PlatformCards } from "./queue/PlatformCards.tsx";
import { PublishDialog } from "./queue/PublishDialog.tsx";
import { PublishQueue } from "./queue/PublishQueue.tsx";
import { RadarCard } from "./radar/RadarCard.tsx";
import { enterRadar, selectTopic, useRadar } from "./radar/useRadar.ts";

/** From a hot topic to an article, and through the queue to the platforms' own pages. */
export default function MediaStudioPage() {
  // Selecting just the mode spares the page a render when other parts of the radar change.
  const mode = useRadar(({ feed }) => feed?.mode);
  // Looked up by id at each change, so the drawer shows the topic's latest data and disappears
  // when the topic is no longer listed.
  const topic = useRadar(({ topics, selectedId }) => topics.find(({ id }) => id === selectedId));
  const composedTopic = useComposer((composer) => composer.topic);
  // Set by the draft editor's onPublish and cleared when the dialog closes. The dialog works with
  // the draft as it was handed over.
  const [publishDraft, setPublishDraft] = useState<PublishDraft | null>(null);
  const hot = useRef<HTMLElement>(null);

  // Both functions are passed as they are, so whatever they return serves React as the cleanup on
  // leaving. The empty lists run them once per mount.
  useEffect(enterRadar, []);
  useEffect(enterDrafts, []);

  function startFromHot() {
    // Read at the moment of the click through getState, which doesn't subscribe the page to the
    // whole list of topics.
    const [first] = useRadar.getState().topics;
    // Without any topic there is nothing to start from, so an empty draft opens instead.
    if (!first) return openNewDraft();
    selectTopic(first.id);
    // The ref is set by now, since the section is rendered whatever the stores hold.
    scrollToStart(hot.current);
  }

  return (
    <PageFrame
      className={styles.page}
      header={
        <PageHeader
          eyebrow={`功能区 · ${PAGE_LABEL.media}`}
          title="热点进来，内容出去"
          aside={
            mode === "demo" && (
              <Badge soft tone="warning">
                示例热榜模式
              </Badge>
            )
          }
          desc="热点雷达 → AI 舆情筛选 → 生成与编辑 → 复制平台适配文案并打开发布页。四个平台：小红书 / 头条号 / 公众号 / 抖音视频。发布动作始终由你在平台页面确认，不做绕过平台风控的自动化。"
          actions={
            <>
              <Button icon={<Store />} onClick={go.market}>
                {PAGE_LABEL.market}
              </Button>
              <Button variant="primary" icon={<Plus />} onClick={openNewDraft}>
                新建草稿
              </Button>
            </>
          }
        />
      }
    >
      <Overview />
      <section ref={hot} id="md-hot" aria-label="热点雷达与 AI 舆情监控">
        <SideColumn side={<AnalysisPanel />}>
          <RadarCard />
        </SideColumn>
      </section>
      <PublishQueue onStartFromHot={startFromHot} />
      <PlatformCards />
      {topic && <TopicDrawer topic={topic} />}
      {composedTopic && <ComposerDialog topic={composedTopic} />}
      <DraftEditor onPublish={setPublishDraft} />
      {publishDraft && <PublishDialog draft={publishDraft} onClose={() => setPublishDraft(null)} />}
    </PageFrame>
  );
}
