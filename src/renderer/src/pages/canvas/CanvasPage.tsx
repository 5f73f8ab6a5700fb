import { BookOpen, Clapperboard, LayoutGrid } from "lucide-react";
import { useEffect, useLayoutEffect, useState } from "react";
import { useCanvas } from "../../canvas/useCanvas.ts";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go, useRoute } from "../../shell/router.ts";
import { Button } from "../../widgets/Button.tsx";
import { EmptyState } from "../../widgets/EmptyState.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { Tabs } from "../../widgets/Tabs.tsx";
import { CanvasHeader } from "./CanvasHeader.tsx";
import styles from "./CanvasPage.module.css";
import { CanvasTab } from "./CanvasTab.tsx";
import { showChat } from "./panels/chat/assistantChat.ts";
import { DirectorTab, DocsTab } from "./StudioTabs.tsx";
import { giveUpGesture } from "./stage/gestures.ts";
import { useRunResults } from "./stage/useRunResults.ts";
import { changeOverlay, resetStage, useStage } from "./stage/useStage.ts";
import { useStageKeys } from "./stage/useStageKeys.ts";

const STUDIO_TABS = [
  { id: "canvas", label: PAGE_LABEL.canvas, icon: <LayoutGrid /> },
  { id: "docs", label: PAGE_LABEL.docs, icon: <BookOpen /> },
  { id: "director", label: PAGE_LABEL.director, icon: <Clapperboard /> },
] as const;

type StudioTab = (typeof STUDIO_TABS)[number]["id"];

export default function CanvasPage() {
  const projectId = useRoute(({ params }) => params[0] ?? null);
  const [isReady, setIsReady] = useState(false);

  // Before anything is drawn: the store still holds the canvas of the last visit.
  useLayoutEffect(() => {
    giveUpGesture();
    resetStage();
    const { load, reset } = useCanvas.getState();
    if (projectId) void load(projectId);
    else reset();
    setIsReady(true);
  }, [projectId]);
  useLayoutEffect(() => giveUpGesture, []);
  useEffect(() => showChat(projectId ?? ""), [projectId]);

  if (!isReady) return null;
  if (projectId) return <Studio projectId={projectId} />;
  return (
    <PageFrame>
      <EmptyState
        icon={<LayoutGrid size={24} />}
        title="未选择作品"
        desc="请先从作品页进入工坊，再打开创作画布。"
        action={
          <Button variant="primary" onClick={() => go.projects()}>
            前往作品页
          </Button>
        }
      />
    </PageFrame>
  );
}

function Studio({ projectId }: { projectId: string }) {
  const [tab, setTab] = useState<StudioTab>("canvas");
  const showsCanvas = tab === "canvas";
  useStageKeys(showsCanvas);
  useRunResults(projectId);

  function switchTab(next: StudioTab) {
    if (next === tab) return;
    giveUpGesture();
    useStage.setState({ isSpaceDown: false });
    changeOverlay({ type: "tab-change" });
    useCanvas.getState().select(null);
    setTab(next);
  }

  return (
    <PageFrame
      fill
      header={
        <>
          <CanvasHeader projectId={projectId} showsCanvas={showsCanvas} />
          <Tabs
            className={styles.tabs}
            tabs={STUDIO_TABS}
            value={tab}
            onChange={switchTab}
            label="画布工作台"
          />
        </>
      }
    >
      <CanvasTab projectId={projectId} hidden={!showsCanvas} />
      {tab === "docs" && <DocsTab projectId={projectId} />}
      {tab === "director" && <DirectorTab projectId={projectId} />}
    </PageFrame>
  );
}
