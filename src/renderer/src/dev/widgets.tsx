import { StrictMode, useState } from "react";
import { createRoot } from "react-dom/client";
import "../styles/base.css";
import { applyTheme } from "../stores/ui/ui.ts";
import { PageFrame } from "../widgets/PageFrame.tsx";
import { PageHeader } from "../widgets/PageHeader.tsx";
import { SegmentedControl } from "../widgets/SegmentedControl.tsx";
import { Tabs } from "../widgets/Tabs.tsx";
import { Catalog } from "./Catalog.tsx";
import { Controls } from "./Controls.tsx";
import { Forms } from "./Forms.tsx";
import { Overlays } from "./Overlays.tsx";
import { SamplePage } from "./SamplePage.tsx";
import { States } from "./States.tsx";

const VIEWS = {
  sample: { label: "样页", content: <SamplePage /> },
  controls: { label: "控件", content: <Controls /> },
  forms: { label: "表单与卡片", content: <Forms /> },
  catalog: { label: "列表与抽屉", content: <Catalog /> },
  states: { label: "内容与状态", content: <States /> },
  overlays: { label: "浮层", content: <Overlays /> },
};

type View = keyof typeof VIEWS;

const THEMES = [
  { value: "dark", label: "深色" },
  { value: "light", label: "浅色" },
] as const;

/** Development only: every widget in every state. "?theme=light&view=states" opens one directly. */
function WidgetsPage() {
  const query = new URLSearchParams(location.search);
  const [theme, setTheme] = useState(query.get("theme") === "light" ? "light" : "dark");
  const [view, setView] = useState<View>((query.get("view") as View) ?? "sample");
  applyTheme(theme);
  return (
    <PageFrame
      header={
        <PageHeader
          title="组件"
          actions={
            <SegmentedControl label="主题" segments={THEMES} value={theme} onChange={setTheme} />
          }
        >
          <Tabs
            label="组件分类"
            tabs={Object.entries(VIEWS).map(([id, { label }]) => ({ id: id as View, label }))}
            value={view}
            onChange={setView}
          />
        </PageHeader>
      }
      fill={view === "sample"}
    >
      {VIEWS[view].content}
    </PageFrame>
  );
}

const root = document.getElementById("root");
if (root) {
  createRoot(root).render(
    <StrictMode>
      <WidgetsPage />
    </StrictMode>,
  );
}
