/*
 * Fills the context column from the current route: the facts of a project where the page shows
 * one, otherwise a few hints. `ContextPanel` draws nothing while `ctxOpen` is false, but the hooks
 * here run regardless, so they are told whether the panel is open and send no request for a closed
 * one. What they load is local state and comes back in a later render. Until then the hints stand
 * in for a project, and "…" for the skill count.
 */
import { X } from "lucide-react";
import { useEffect, useState } from "react";
import type { Project } from "../../../shared/types/project.ts";
import { api } from "../api/bridge.ts";
import { useUi } from "../stores/ui/ui.ts";
import { IconButton } from "../widgets/IconButton.tsx";
import { ContextPanel } from "./ContextPanel.tsx";
import styles from "./GlobalContextPanel.module.css";
import { ProjectFacts } from "./ProjectFacts.tsx";
import { PAGE_LABEL } from "./pageLabels.ts";
import { type PageId, useRoute } from "./router.ts";
import { showsProject } from "./usePageTitle.ts";

/**
 * A page without an entry gets the plain "上下文" as its title.
 */
const TITLE: Partial<Record<PageId, string>> = {
  home: "今日概览",
  tasks: "任务提示",
  chat: "会话上下文",
  novel: "小说上下文",
  comic: "漫剧上下文",
  product: "产品策划上下文",
  music: "音乐上下文",
  media: "自媒体上下文",
  canvas: "画布上下文",
  docs: "文档上下文",
  director: "导演台上下文",
  scriptWriter: "剧本上下文",
  capcut: "剪映上下文",
  market: "商店信息",
  mcp: "MCP 信息",
  settings: "设置提示",
  profile: PAGE_LABEL.profile,
};

/** Short context for the page shown. The projects page draws a panel of its own in this place. */
export function GlobalContextPanel() {
  const { page, params } = useRoute();
  const { ctxOpen, toggleCtx } = useUi();
  // The first route parameter is taken for a project id, but it is used only on pages that
  // `showsProject` accepts. The hooks stand before the return for "projects", because React needs
  // the same hooks in the same order at each render.
  const project = useShownProject(ctxOpen, page, params[0]);
  const skillCount = useSkillCount(ctxOpen && page === "market");
  if (page === "projects") return null;
  return (
    <ContextPanel
      title={TITLE[page] ?? "上下文"}
      actions={<IconButton icon={<X />} label="关闭上下文面板" onClick={() => toggleCtx(false)} />}
    >
      {project && showsProject(page) ? (
        <ProjectFacts project={project} />
      ) : (
        <div className={styles.hints}>
          <Hints page={page} skillCount={skillCount} />
        </div>
      )}
    </ContextPanel>
  );
}

/** The project as it was when the panel came to it; the one before stays until then. */
function useShownProject(open: boolean, page: PageId, id: string | undefined): Project | null {
  const [project, setProject] = useState<Project | null>(null);
  useEffect(() => {
    if (!open) return;
    // Without this reset, a page that names no project would keep the previous one in state, and
    // `showsProject` alone would let its facts appear there.
    if (!id || !showsProject(page)) {
      setProject(null);
      return;
    }
    // Belongs to this run of the effect. Going from project A to B sets A's flag to false, so a
    // late answer for A can't replace B. A failed request changes nothing: the earlier project
    // stays.
    let wanted = true;
    api.projects.get(id).then(
      (answer) => wanted && setProject(answer),
      () => {},
    );
    return () => {
      wanted = false;
    };
  }, [open, page, id]);
  return project;
}

/** Asked once; null until it is known. */
function useSkillCount(needed: boolean): number | null {
  const [count, setCount] = useState<number | null>(null);
  useEffect(() => {
    // A count of 0 is known and isn't asked for again, hence the test against null. After a
    // failure it stays null, and the next time the market page is shown with the panel open, the
    // request is repeated.
    if (!needed || count !== null) return;
    let wanted = true;
    api.skills.listLocal().then(
      (skills) => wanted && setCount(skills.length),
      () => {},
    );
    return () => {
      wanted = false;
    };
  }, [needed, count]);
  return count;
}

function Hints({ page, skillCount }: { page: PageId; skillCount: number | null }) {
  switch (page) {
    case "chat":
      return (
        <>
          <p>对话不再需要绑定作品，可直接提问或上传附件（剧本文档、设定、参考稿）。</p>
          <p>如需作品上下文，可在消息里粘贴素材。</p>
          <p className={styles.faint}>输入 / 可唤起技能命令面板。</p>
        </>
      );
    case "market":
      return (
        <>
          <p>
            默认 Tab「砚羽 Skill 技能市场」为官网官方市场（实时数据，支持 Skill 安装与 MCP
            一键接入）。
          </p>
          <p>「第三方技能市场」提供社区技能搜索、安装与本地管理。</p>
          <p className={styles.faint}>本机已装技能：{skillCount ?? "…"} 个</p>
        </>
      );
    case "profile":
      return (
        <>
          <p>{PAGE_LABEL.profile}与砚羽账号已合并：头像、昵称、余额与统计都在同一页。</p>
          <p>未登录时左下角会显示「未登录」，登录后显示砚羽账号用户名。</p>
        </>
      );
    // Also what a project page shows while its project is still null.
    default:
      return <p>这里是上下文信息区，会随页面提供当前对象的关键信息与快捷操作。</p>;
  }
}
