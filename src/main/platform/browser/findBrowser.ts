import { accessSync, constants, existsSync, readdirSync, statSync } from "node:fs";
import { homedir } from "node:os";
import { basename, delimiter, join } from "node:path";
import { givenPath } from "./givenPath.ts";
import { StartError } from "./startError.ts";

const LINUX_NAMES = [
  "chromium",
  "google-chrome-stable",
  "google-chrome",
  "microsoft-edge-stable",
  "microsoft-edge",
  "chromium-browser",
];

/** Not every login has them in its PATH. Some systems have only the second one. */
const SNAP_FOLDERS = ["/snap/bin", "/var/lib/snapd/snap/bin"];

/** While its application runs our window, the creator's own browser can't be brought forward. */
const MAC_APPS = ["Chromium", "Microsoft Edge", "Google Chrome"];

const WINDOWS_PATHS = [
  "Google\\Chrome\\Application\\chrome.exe",
  "Chromium\\Application\\chrome.exe",
  "Microsoft\\Edge\\Application\\msedge.exe",
];

/** Where a Chromium-family browser may be installed, the preferred place first. */
export function browserPlaces(os: NodeJS.Platform, env: NodeJS.ProcessEnv): string[] {
  if (os === "darwin") {
    return MAC_APPS.flatMap((app) =>
      ["/Applications", join(homedir(), "Applications")].map(
        (folder) => `${folder}/${app}.app/Contents/MacOS/${app}`,
      ),
    );
  }
  if (os === "win32") {
    const folders = [env.ProgramFiles, env["ProgramFiles(x86)"], env.LOCALAPPDATA];
    return WINDOWS_PATHS.flatMap((path) =>
      folders.flatMap((folder) => (folder ? [`${folder}\\${path}`] : [])),
    );
  }
  const folders = (env.PATH ?? "").split(delimiter).filter(Boolean);
  // A browser from the snap store is shut off from much of the system: any other comes first.
  const installed = folders.filter((folder) => !SNAP_FOLDERS.includes(folder));
  return [installed, SNAP_FOLDERS].flatMap((group) =>
    LINUX_NAMES.flatMap((name) => group.map((folder) => join(folder, name))),
  );
}

export function isFromSnap(browser: string): boolean {
  return /^\/(?:var\/lib\/snapd\/)?snap\//.test(browser);
}

/** Null when none is installed. One that the creator has named but isn't there fails with a sentence. */
export function findBrowser(): string | null {
  const named = givenPath(process.env.INKWREN_BROWSER);
  if (!named) return browserPlaces(process.platform, process.env).find(isProgram) ?? null;
  const browser = named.replace(/\/$/, "").endsWith(".app") ? programOfApp(named) : named;
  if (browser && isProgram(browser)) return browser;
  throw new StartError(
    `环境变量 INKWREN_BROWSER 指定的 ${named} 不是可以运行的程序，请改成浏览器程序的完整路径。`,
  );
}

/** An application of macOS is a folder, and its program mostly bears the same name. */
function programOfApp(app: string): string | undefined {
  const folder = join(app, "Contents", "MacOS");
  const own = join(folder, basename(app, ".app"));
  if (isProgram(own)) return own;
  const names = existsSync(folder) ? readdirSync(folder) : [];
  return names.map((name) => join(folder, name)).find(isProgram);
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}
