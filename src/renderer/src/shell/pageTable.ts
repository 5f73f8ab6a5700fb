import type { ComponentType } from "react";
import HomePage from "../pages/home/HomePage.tsx";
import type { PageId } from "./router.ts";

/** Fetches a module whose default export is drawn in the page's share of the window. */
type PartLoader = () => Promise<{ default: ComponentType }>;

function page(...parts: PartLoader[]) {
  return async () => (await Promise.all(parts.map((load) => load()))).map((part) => part.default);
}

const projectList: PartLoader = () => import("../pages/projects/ProjectListPanel.tsx");

/** What each page is made of, from left to right: its side list if it has one, then the page. */
export const PAGE_PARTS: Record<PageId, () => Promise<ComponentType[]>> = {
  // The first page comes with the shell.
  home: async () => [HomePage],
  tasks: page(() => import("../pages/tasks/TasksPage.tsx")),
  chat: page(
    () => import("../pages/chat/SessionListPanel.tsx"),
    () => import("../pages/chat/ChatPage.tsx"),
  ),
  novel: page(() => import("../pages/novel/NovelStudioPage.tsx")),
  comic: page(() => import("../pages/comic/ComicStudioPage.tsx")),
  product: page(() => import("../pages/product/ProductPage.tsx")),
  music: page(() => import("../pages/music/MusicStudioPage.tsx")),
  media: page(() => import("../pages/media/MediaStudioPage.tsx")),
  canvas: page(() => import("../pages/canvas/CanvasPage.tsx")),
  docs: page(() => import("../pages/docs/DocsPage.tsx")),
  director: page(() => import("../pages/director/DirectorPage.tsx")),
  scriptWriter: page(() => import("../pages/scriptWriter/ScriptWriterPage.tsx")),
  capcut: page(() => import("../pages/capcut/CapcutPage.tsx")),
  idea: page(() => import("../pages/idea/IdeaPage.tsx")),
  outlinePlan: page(() => import("../pages/outlinePlan/OutlinePlanPage.tsx")),
  polish: page(() => import("../pages/polish/PolishPage.tsx")),
  promoVideo: page(() => import("../pages/promoVideo/PromoVideoPage.tsx")),
  selling: page(() => import("../pages/selling/SellingPage.tsx")),
  market: page(() => import("../pages/market/MarketPage.tsx")),
  mcp: page(() => import("../pages/mcp/McpPage.tsx")),
  settings: page(() => import("../pages/settings/SettingsPage.tsx")),
  profile: page(() => import("../pages/profile/ProfilePage.tsx")),
  projects: page(projectList, () => import("../pages/projects/ProjectsPage.tsx")),
  workbench: page(projectList, () => import("../pages/workbench/WorkbenchPage.tsx")),
  account: page(() => import("../pages/account/AccountPage.tsx")),
};
