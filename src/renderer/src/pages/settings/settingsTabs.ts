/*
 * Defines the tabs of the settings page and picks the one to open first. TabId is derived from
 * TABS, so a new entry extends the type as well.
 */
import { Clapperboard, Database, Image, type LucideIcon, MessageSquare, Zap } from "lucide-react";
import { readSession, writeSession } from "../../browser/uiStorage.ts";

export const TABS = [
  { id: "image", label: "生图 API", hint: "图片供应商", icon: Image },
  { id: "video", label: "视频 API", hint: "比例 / 时长", icon: Clapperboard },
  { id: "chat", label: "AI 对话", hint: "渠道与连接器", icon: MessageSquare },
  { id: "doubao", label: "豆包生成", hint: "免费视频通道", icon: Zap },
  { id: "data", label: "数据管理", hint: "目录与关于", icon: Database },
] as const satisfies readonly { id: string; label: string; hint: string; icon: LucideIcon }[];

export type TabId = (typeof TABS)[number]["id"];

const TAB_KEY = "iw.settings.tab";

/**
 * Turns any string into a known id or undefined, so a stale or mistyped name such as "audio" falls
 * through to the next source in initialTab and finally to "chat".
 */
function tabNamed(name: string | null | undefined): TabId | undefined {
  return TABS.find(({ id }) => id === name)?.id;
}

/** The tab that the address names, else the one chosen last in this window. */
export function initialTab(param: string | undefined): TabId {
  return tabNamed(param) ?? tabNamed(readSession(TAB_KEY)) ?? "chat";
}

export function rememberTab(id: TabId): void {
  writeSession(TAB_KEY, id);
}
