import { Copy, Minus, Square, X } from "lucide-react";
import { type MouseEvent, useEffect, useState } from "react";
import { BRAND } from "../../../shared/brand.ts";
import { api, hasDesktopBridge } from "../api/bridge.ts";
import { isMac } from "../browser/platform.ts";
import { BrandMark } from "./BrandMark.tsx";
import { navigate } from "./router.ts";
import styles from "./TitleBar.module.css";
import { usePageTitle } from "./usePageTitle.ts";

const ignore = () => {};

export function TitleBar() {
  const { page, detail } = usePageTitle();
  const framed = useSystemFrame();
  const [maximized, toggleMaximize] = useMaximized();

  function toggleFromBar(event: MouseEvent<HTMLElement>) {
    const onControl = (event.target as Element).closest("button, [data-window-controls]");
    if (hasDesktopBridge && !onControl) toggleMaximize();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the system's keys maximise the window too
    <header
      className={styles.bar}
      data-frame={framed ? "system" : isMac ? "mac" : "own"}
      onDoubleClick={toggleFromBar}
    >
      {!framed && isMac && <div className={styles.trafficLights} />}
      <button
        type="button"
        className={styles.brand}
        aria-label={`${BRAND.productName} · 回到首页`}
        title={`${BRAND.nameZh} ${BRAND.nameEn} · ${BRAND.slogan}`}
        onClick={() => navigate("home")}
      >
        <BrandMark size={20} />
        {BRAND.nameZh}
      </button>
      <span className={styles.divider} />
      <p className={styles.crumbs}>
        <b>{page}</b>
        {detail && (
          <>
            <span className={styles.slash}>/</span>
            <span className={styles.detail}>{detail}</span>
          </>
        )}
      </p>
      <p className={styles.version} title={`${BRAND.nameEn} v${BRAND.version}`}>
        {BRAND.nameEn} <span>v{BRAND.version}</span>
      </p>
      {!framed && !isMac && (
        <WindowControls maximized={maximized} onToggleMaximize={toggleMaximize} />
      )}
    </header>
  );
}

/** Taken for granted until the core says otherwise, so that no button shows only to vanish. */
function useSystemFrame(): boolean {
  const [framed, setFramed] = useState(hasDesktopBridge);
  useEffect(() => {
    if (hasDesktopBridge) api.app.info().then((info) => setFramed(info.systemFrame), ignore);
  }, []);
  return framed;
}

function useMaximized(): [maximized: boolean, toggle: () => void] {
  const [maximized, setMaximized] = useState(false);
  useEffect(() => {
    if (!hasDesktopBridge || isMac) return;
    api.window.isMaximized().then(setMaximized, ignore);
    return api.on.windowMaximized(setMaximized);
  }, []);
  return [maximized, () => void api.window.toggleMaximize().then(setMaximized, ignore)];
}

function WindowControls({
  maximized,
  onToggleMaximize,
}: {
  maximized: boolean;
  onToggleMaximize: () => void;
}) {
  const controls = [
    { icon: <Minus />, label: "最小化", press: () => void api.window.minimize().catch(ignore) },
    maximized
      ? { icon: <Copy />, label: "还原窗口", tooltip: "还原", press: onToggleMaximize }
      : { icon: <Square />, label: "最大化", press: onToggleMaximize },
    {
      icon: <X />,
      label: "关闭窗口",
      tooltip: "关闭",
      press: () => void api.window.close().catch(ignore),
    },
  ];
  return (
    <div className={styles.controls} data-window-controls>
      {controls.map(({ icon, label, tooltip = label, press }, place) => (
        <button
          // biome-ignore lint/suspicious/noArrayIndexKey: the middle button keeps the focus as it changes
          key={place}
          type="button"
          disabled={!hasDesktopBridge}
          aria-label={label}
          title={hasDesktopBridge ? tooltip : "浏览器预览：窗口控制不可用"}
          onClick={press}
        >
          {icon}
        </button>
      ))}
    </div>
  );
}
