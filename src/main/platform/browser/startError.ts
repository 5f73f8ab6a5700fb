import { installAdvice } from "../system/installAdvice.ts";

/** Why the application can't open its window, as a sentence for the user. */
export class StartError extends Error {}

/** For systems that may lack every tool which installs programs. */
const BROWSER_PAGE = "请先从 https://www.microsoft.com/edge 下载并安装 Edge";

export const noBrowser = (os = process.platform) =>
  `没有找到 Chromium、Chrome 或 Edge 浏览器，${os === "linux" ? installAdvice("chromium") : BROWSER_PAGE}`;

export const STILL_OPEN = "请先关闭已经打开的砚羽窗口";

export const NO_DISPLAY =
  "没有可以显示窗口的桌面，请在图形桌面中启动；没有屏幕的机器可以运行：xvfb-run -a npm start";
