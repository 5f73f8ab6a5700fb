import {
  BookOpen,
  Boxes,
  FileText,
  Film,
  House,
  LayoutGrid,
  Lightbulb,
  ListChecks,
  ListTree,
  type LucideIcon,
  Megaphone,
  MessageSquare,
  Music,
  Package,
  PenTool,
  Plug,
  Scissors,
  Settings,
  Sparkles,
  Store,
} from "lucide-react";
import type { PageId } from "./router.ts";

export interface RailItem {
  id: PageId;
  icon: LucideIcon;
  badge?: string;
}

export interface RailToolGroup {
  title: string;
  icon: LucideIcon;
  items: RailItem[];
}

export const FUNC_ITEMS: RailItem[] = [
  { id: "home", icon: House },
  { id: "tasks", icon: ListChecks },
  { id: "chat", icon: MessageSquare },
  { id: "novel", icon: BookOpen },
  { id: "comic", icon: Film, badge: "HOT" },
  { id: "product", icon: Package, badge: "新" },
  { id: "music", icon: Music, badge: "新" },
  { id: "media", icon: Megaphone },
];

export const TOOL_GROUPS: RailToolGroup[] = [
  {
    title: "漫剧工作室",
    icon: Film,
    items: [
      { id: "canvas", icon: LayoutGrid },
      { id: "docs", icon: FileText },
      { id: "director", icon: Boxes },
      { id: "scriptWriter", icon: PenTool },
      { id: "capcut", icon: Scissors, badge: "新" },
    ],
  },
  {
    title: "小说大师",
    icon: BookOpen,
    items: [
      { id: "idea", icon: Lightbulb },
      { id: "outlinePlan", icon: ListTree },
      { id: "polish", icon: Sparkles },
    ],
  },
];

export const WORK_ITEMS: RailItem[] = [
  { id: "market", icon: Store },
  { id: "mcp", icon: Plug },
  { id: "settings", icon: Settings },
];

const SHOWN_UNDER: Partial<Record<PageId, PageId>> = {
  projects: "novel",
  workbench: "novel",
  account: "profile",
};

/** The item that the rail marks for a page. */
export function resolveActive(page: PageId): PageId {
  return SHOWN_UNDER[page] ?? page;
}
