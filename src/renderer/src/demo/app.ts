import type { BridgeApi } from "../../../shared/contract.ts";
import { db } from "./frame/db.ts";
import { takeNotices } from "./frame/notices.ts";
import { openTab } from "./frame/openTab.ts";

export const app: BridgeApi["app"] = {
  async info() {
    return {
      version: "0.1.0",
      shellVersion: "（浏览器预览）",
      runtimeVersion: "—",
      engineVersion: /Chrom(?:e|ium)\/[\d.]+/.exec(navigator.userAgent)?.[0] ?? "—",
      userDataDir: "（数据保存在浏览器存储中）",
      skillsDir: db.settings.skillsDir,
      platform: navigator.platform || "web",
      systemFrame: false,
      keepsSecrets: false,
    };
  },
  openExternal: async (url) => openTab(url),
  notices: async () => takeNotices(),
  isUnwritten: async () => false,
  lookAgain: async () => {},
  async pickDirectory() {
    const typed = prompt("浏览器演示模式：手动输入技能目录路径", db.settings.skillsDir);
    return typed?.trim() || null;
  },
};

/** The browser's window is not ours. */
export const appWindow: BridgeApi["window"] = {
  minimize: async () => {},
  toggleMaximize: async () => false,
  close: async () => {},
  isMaximized: async () => false,
};
