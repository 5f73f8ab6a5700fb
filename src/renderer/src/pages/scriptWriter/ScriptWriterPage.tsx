import { useEffect } from "react";
import { ConnectChannel } from "../../pickers/ConnectChannel.tsx";
import { parseHash, useRoute, type WriterStepId } from "../../shell/router.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { PageLoading } from "../../widgets/EmptyState.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { FreeModeBanner } from "./frame/FreeModeBanner.tsx";
import { WaysBack } from "./frame/WaysBack.tsx";
import { WriterHeader } from "./frame/WriterHeader.tsx";
import { WriterProjectPicker } from "./frame/WriterProjectPicker.tsx";
import { WriterStepNav } from "./frame/WriterStepNav.tsx";
import { WRITER_PANELS } from "./panelTable.ts";
import styles from "./ScriptWriterPage.module.css";
import { chapterLabel } from "./units.ts";
import {
  enterWriter,
  followAddress,
  isOpening,
  showStep,
  useOpenWork,
  useScriptWriter,
} from "./useScriptWriter.ts";
import { panelKey, type WriterPanelProps } from "./writerPanel.ts";
import { stepOf, WRITER_STEPS, writerStepDone } from "./writerSteps.ts";

/** From a script to its shots, in a work or without one. */
export default function ScriptWriterPage() {
  const { mode, step, isListed } = useScriptWriter();
  const isUnknown = useScriptWriter(isOpening);
  const work = useOpenWork();
  useVisit();

  function body() {
    if (isUnknown) return <PageLoading label="加载作品…" />;
    if (mode === "work" && !work.project) {
      return (
        <div className={styles.panel}>
          <WriterProjectPicker />
        </div>
      );
    }
    return <Panels step={step} work={work} />;
  }

  return (
    <PageFrame fill view={step} header={<WriterHeader {...work} />} className={styles.page}>
      <div className={styles.columns}>
        <WriterStepNav
          step={step}
          done={isUnknown ? null : writerStepDone(work.project, work.chapter)}
          onSelect={showStep}
        />
        <div className={styles.main}>
          <div className={styles.lead}>
            <Crumb step={step} work={work} />
            {mode === "free" && isListed && <FreeModeBanner />}
            {work.project && <ConnectChannel />}
            <div className={styles.waysBack}>
              <WaysBack step={step} work={work} />
            </div>
          </div>
          {body()}
        </div>
      </div>
    </PageFrame>
  );
}

function useVisit(): void {
  useEffect(() => {
    void enterWriter();
    const stop = useRoute.subscribe(({ page, params }) => {
      if (page === "scriptWriter") followAddress(params);
    });
    return () => {
      stop();
      // The next visit doesn't begin with a glimpse of this one.
      useScriptWriter.setState({ isListed: false });
    };
  }, []);

  // The way back to this page leads to the work and the step that it showed last.
  const { isListed, mode, projectId, step } = useScriptWriter();
  useEffect(() => {
    // The creator may be on the way to another page.
    const isHere = parseHash(location.hash).page === "scriptWriter";
    if (isHere && isListed && mode === "work" && projectId) {
      history.replaceState(null, "", `#/scriptWriter/${projectId}/${step}`);
    }
  }, [isListed, mode, projectId, step]);
}

function Crumb({ step, work }: { step: WriterStepId; work: WriterPanelProps }) {
  const { label, desc } = stepOf(step);
  const isFree = useScriptWriter((state) => state.mode === "free");
  const place = [work.project?.title, chapterLabel(work)].filter(Boolean).join(" · ");
  return (
    <p className={styles.crumb}>
      <Badge soft tone="primary">
        {label}
      </Badge>
      <span>{desc}</span>
      {place && <span title={place}>· {place}</span>}
      {isFree && <Badge>自由剧本</Badge>}
    </p>
  );
}

/** All of them are there at once: what goes on in one isn't ended by a look at another. */
function Panels({ step, work }: { step: WriterStepId; work: WriterPanelProps }) {
  return WRITER_STEPS.map(({ id }) => {
    const Panel = WRITER_PANELS[id];
    // The outline is the whole work's.
    const key = panelKey(id, id === "outline" ? { ...work, chapter: null } : work);
    return (
      <section
        key={key}
        className={styles.panel}
        hidden={id !== step}
        aria-label={stepOf(id).label}
      >
        <Panel {...work} />
      </section>
    );
  });
}
