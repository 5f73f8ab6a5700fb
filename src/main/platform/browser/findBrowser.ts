import { accessSync, constants } from "node:fs";
import { homedir } from "node:os";
import { delimiter, join } from "node:path";

const LINUX_NAMES = [
  "chromium",
  "google-chrome-stable",
  "google-chrome",
  "microsoft-edge-stable",
  "microsoft-edge",
  "chromium-browser",
];

/** While its application runs our window, the creator's own browser can't be brought forward. */
const MAC_APPS = ["Chromium", "Microsoft Edge", "Google Chrome"];

const WINDOWS_PATHS = [
  "Google\\Chrome\\Application\\chrome.exe",
  "Chromium\\Application\\chrome.exe",
  "Microsoft\\Edge\\Application\\msedge.exe",
];

/** Where a Chromium-family browser may be installed, the preferred place first. */
function browserPlaces(os: NodeJS.Platform, env: NodeJS.ProcessEnv): string[] {
  if (env.INKWREN_BROWSER) return [env.INKWREN_BROWSER];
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
  const places = LINUX_NAMES.flatMap((name) => folders.map((folder) => join(folder, name)));
  // A browser from the snap store is shut off from much of the system: any other comes first.
  const isSnap = (place: string) => Number(place.startsWith("/snap/"));
  return places.sort((a, b) => isSnap(a) - isSnap(b));
}

export function findBrowser(): string | null {
  return browserPlaces(process.platform, process.env).find(isExecutable) ?? null;
}

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
