/** Why the application can't open its window, as a sentence for the user. */
export class StartError extends Error {}

const INSTALL_COMMANDS: Partial<Record<NodeJS.Platform, string>> = {
  darwin: "brew install --cask google-chrome",
  linux: "sudo apt install chromium",
  win32: "winget install Google.Chrome",
};

export const NO_BROWSER = `没有找到 Chromium、Chrome 或 Edge 浏览器，请先安装，例如运行：${INSTALL_COMMANDS[process.platform] ?? INSTALL_COMMANDS.linux}`;

export const STILL_OPEN = "请先关闭已经打开的砚羽窗口";

export const NO_DISPLAY =
  "没有可以显示窗口的桌面，请在图形桌面中启动；没有屏幕的机器可以运行：xvfb-run -a npm start";
