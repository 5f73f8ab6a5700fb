import { installAdvice } from "../system/installAdvice.ts";

/** Why the application can't open its window, as a sentence for the user. */
export class StartError extends Error {}

const INSTALL_ADVICE: Partial<Record<NodeJS.Platform, string>> = {
  darwin: "请先安装，例如运行：brew install --cask google-chrome",
  win32: "请先安装，例如运行：winget install Google.Chrome",
};

export const noBrowser = () =>
  `没有找到 Chromium、Chrome 或 Edge 浏览器，${INSTALL_ADVICE[process.platform] ?? installAdvice("chromium")}`;

export const STILL_OPEN = "请先关闭已经打开的砚羽窗口";

export const NO_DISPLAY =
  "没有可以显示窗口的桌面，请在图形桌面中启动；没有屏幕的机器可以运行：xvfb-run -a npm start";
