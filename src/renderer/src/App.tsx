import { useEffect } from "react";
import styles from "./App.module.css";
import { GlobalContextPanel } from "./components/shell/GlobalContextPanel.tsx";
import { PageSwitch } from "./components/shell/PageSwitch.tsx";
import { PushBridge } from "./components/shell/PushBridge.tsx";
import { Rail } from "./components/shell/Rail.tsx";
import { TitleBar } from "./components/shell/TitleBar.tsx";
import { UpdateNotice } from "./components/shell/UpdateNotice.tsx";
import { ToastHost } from "./components/ToastHost.tsx";
import { usePipelines } from "./stores/pipelines.ts";
import { useSessions } from "./stores/sessions.ts";
import { useSettings } from "./stores/settings.ts";

export function App() {
  useEffect(() => {
    void useSettings.getState().load();
    const stops = [usePipelines.getState().attach(), useSessions.getState().attach()];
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
    </div>
  );
}
