import type { ComponentType } from "react";
import type { PageId } from "./router.ts";

/** Fetches a module whose default export is drawn in the page's share of the window. */
type PartLoader = () => Promise<{ default: ComponentType }>;

const notThereYet: PartLoader = () => import("./NotThereYetPage.tsx");
const projectList: PartLoader = () => import("../pages/projects/ProjectListPanel.tsx");

/** What each page is made of, from left to right: its side list if it has one, then the page. */
const PAGE_PARTS: Record<PageId, PartLoader[]> = {
  home: [() => import("../pages/home/HomePage.tsx")],
  tasks: [() => import("../pages/tasks/TasksPage.tsx")],
  chat: [
    () => import("../pages/chat/SessionListPanel.tsx"),
    () => import("../pages/chat/ChatPage.tsx"),
  ],
  novel: [notThereYet],
  comic: [notThereYet],
  product: [notThereYet],
  music: [notThereYet],
  media: [notThereYet],
  canvas: [() => import("../pages/canvas/CanvasPage.tsx")],
  docs: [notThereYet],
  director: [notThereYet],
  scriptWriter: [notThereYet],
  capcut: [notThereYet],
  idea: [notThereYet],
  outlinePlan: [notThereYet],
  polish: [notThereYet],
  promoVideo: [notThereYet],
  selling: [notThereYet],
  market: [() => import("../pages/market/MarketPage.tsx")],
  mcp: [() => import("../pages/mcp/McpPage.tsx")],
  settings: [() => import("../pages/settings/SettingsPage.tsx")],
  profile: [() => import("../pages/profile/ProfilePage.tsx")],
  projects: [projectList, () => import("../pages/projects/ProjectsPage.tsx")],
  workbench: [projectList, () => import("../pages/workbench/WorkbenchPage.tsx")],
  account: [() => import("../pages/account/AccountPage.tsx")],
};

const loaded = new Map<PageId, ComponentType[]>();

/** The page's parts if it was opened before: they can be drawn at once. */
export function loadedPage(page: PageId): ComponentType[] | undefined {
  return loaded.get(page);
}

export async function loadPage(page: PageId): Promise<ComponentType[]> {
  const modules = await Promise.all(PAGE_PARTS[page].map((load) => load()));
  const parts = modules.map((module) => module.default);
  loaded.set(page, parts);
  return parts;
}
