import { useEffect } from "react";
import styles from "./App.module.css";
import { followRuns } from "./shell/followRuns.ts";
import { GlobalContextPanel } from "./shell/GlobalContextPanel.tsx";
import { PageSwitch } from "./shell/PageSwitch.tsx";
import { PushBridge } from "./shell/PushBridge.tsx";
import { Rail } from "./shell/Rail.tsx";
import { SpokenStatus } from "./shell/SpokenStatus.tsx";
import { TitleBar } from "./shell/TitleBar.tsx";
import { ToastHost } from "./shell/ToastHost.tsx";
import { tellNotices } from "./shell/tellNotices.ts";
import { UpdateNotice } from "./shell/UpdateNotice.tsx";
import { hasUnfinishedRuns, usePipelines } from "./stores/pipelines/pipelines.ts";
import { askBeforeLeaving } from "./stores/projects/leaving.ts";
import { followReplaced } from "./stores/projects/replacedWorks.ts";
import { useSessions } from "./stores/sessions/sessions.ts";
import { useSettings } from "./stores/settings/settings.ts";

export function App() {
  useEffect(() => {
    void useSettings.getState().load();
    const stops = [
      tellNotices(),
      followReplaced(),
      followRuns(),
      usePipelines.getState().attach(),
      askBeforeLeaving(hasUnfinishedRuns),
      useSessions.getState().attach(),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
  return (
    <div className={styles.app}>
      <TitleBar />
      <UpdateNotice />
      <div className={styles.shell}>
        <Rail />
        <PushBridge />
        <PageSwitch />
        <GlobalContextPanel />
      </div>
      <ToastHost />
      <SpokenStatus />
    </div>
  );
}
