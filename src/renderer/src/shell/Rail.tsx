/*
 * Builds the navigation column: the way home, the lists of pages, and a foot with account, context
 * panel and theme. One active page id is worked out from the route and handed down, and a row is
 * marked when its own id equals it. Pressing a row navigates, and the changed route comes back as
 * a new active id. Clicks pass through `FoldingColumn` first, which may hold one back to unfold
 * the strip instead.
 */
import { ChevronDown, Moon, PanelRight, Sun } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { BRAND } from "../../../shared/brand.ts";
import { useSettings } from "../stores/settings/settings.ts";
import { useSavePatch } from "../stores/settings/useSavePatch.ts";
import { useUi } from "../stores/ui/ui.ts";
import { Badge } from "../widgets/Badge.tsx";
import { IconButton } from "../widgets/IconButton.tsx";
import { Row } from "../widgets/Row.tsx";
import { focusPart } from "../widgets/useFirstFocus.ts";
import { BrandMark } from "./BrandMark.tsx";
import { FoldingColumn } from "./FoldingColumn.tsx";
import { ProfileButton } from "./ProfileButton.tsx";
import { PAGE_LABEL } from "./pageLabels.ts";
import styles from "./Rail.module.css";
import {
  FUNC_ITEMS,
  type RailItem,
  type RailToolGroup,
  resolveActive,
  TOOL_GROUPS,
  WORK_ITEMS,
} from "./railItems.tsx";
import { navigate, type PageId, useRoute } from "./router.ts";

export function Rail() {
  // Resolved inside the selector, so a route change that leaves the same item active doesn't draw
  // the rail again.
  const active = useRoute((route) => resolveActive(route.page));
  const list = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when another item gets the mark
  useEffect(() => {
    // "nearest" moves the list only if the marked row is out of view. Nothing is found, and
    // nothing scrolls, when the active item lies in a collapsed group or is the profile button,
    // which stands outside this list.
    list.current?.querySelector("[aria-current]")?.scrollIntoView({ block: "nearest" });
  }, [active]);
  return (
    <FoldingColumn iconsLead>
      <nav className={styles.rail} aria-label="全局导航">
        <button
          type="button"
          className={styles.brand}
          title={`${BRAND.nameZh} · 回到首页`}
          onClick={() => navigate("home")}
        >
          <BrandMark size={26} />
          <span>
            <b>{BRAND.nameZh}</b>
            <small>{BRAND.nameEn}</small>
          </span>
        </button>
        <div ref={list} className={styles.items}>
          <h2>功能区</h2>
          <Items items={FUNC_ITEMS} active={active} />
          <h2>工具区</h2>
          {TOOL_GROUPS.map((group) => (
            <ToolGroup key={group.title} group={group} active={active} />
          ))}
          <h2>工作区</h2>
          <Items items={WORK_ITEMS} active={active} />
        </div>
        <div className={styles.foot}>
          <ProfileButton current={active === "profile"} />
          <div className={styles.tools}>
            <ContextToggle />
            <ThemeToggle />
            <small>v{BRAND.version}</small>
          </div>
        </div>
      </nav>
    </FoldingColumn>
  );
}

function Items({ items, active }: { items: RailItem[]; active: PageId }) {
  return items.map(({ id, icon: Icon, badge }) => (
    <Row
      key={id}
      icon={<Icon />}
      title={PAGE_LABEL[id]}
      tooltip={PAGE_LABEL[id]}
      trailing={
        badge && (
          <Badge tone="gold" soft>
            {badge}
          </Badge>
        )
      }
      current={id === active && "page"}
      onPress={() => openPage(id)}
    />
  ));
}

function openPage(id: PageId): void {
  navigate(id);
  // One that is shown already doesn't take the focus by itself.
  const shown = useRoute.getState().page === id && document.querySelector("main");
  // For another page `shown` is false and the focus is left alone; it is null if the page has no
  // `main` element.
  if (shown) focusPart(shown);
}

function ToolGroup({ group, active }: { group: RailToolGroup; active: PageId }) {
  // Local to the group: it starts unfolded whenever the rail is mounted. A collapsed group's rows
  // are removed, not hidden.
  const [collapsed, setCollapsed] = useState(false);
  const { title, icon: Icon, items } = group;
  // `aria-expanded` also matters to `FoldingColumn`, which doesn't count a button with it as an
  // icon that acts at once. In the folded strip, a click on this head therefore opens the column
  // and leaves the group as it was; the next click toggles it.
  return (
    <>
      <button
        type="button"
        className={styles.groupHead}
        aria-expanded={!collapsed}
        onClick={() => setCollapsed(!collapsed)}
      >
        <Icon size={13} />
        <span>{title}</span>
        <ChevronDown size={14} />
      </button>
      {!collapsed && <Items items={items} active={active} />}
    </>
  );
}

function ContextToggle() {
  // The same `ctxOpen` decides whether `ContextPanel` draws, so the pressed look and the column
  // agree, also after the panel's own close button was used.
  const { ctxOpen, toggleCtx } = useUi();
  return (
    <IconButton
      icon={<PanelRight />}
      label="切换上下文面板"
      title="上下文面板"
      pressed={ctxOpen}
      onClick={() => toggleCtx()}
    />
  );
}

function ThemeToggle() {
  // The window shows its theme before the settings are read.
  const light = useSettings(
    ({ settings }) => (settings?.theme ?? document.documentElement.dataset.theme) === "light",
  );
  // Saves the opposite of what is shown. With settings unread and the document's theme "dark",
  // `light` is false and a click stores "light". The icon and the title likewise tell of the theme
  // to come.
  const save = useSavePatch();
  return (
    <IconButton
      icon={light ? <Moon /> : <Sun />}
      label="切换主题"
      title={light ? "切换到深色" : "切换到浅色"}
      onClick={() => save({ theme: light ? "dark" : "light" })}
    />
  );
}
