/*
 * Checks how a browser is found, by the name in INKWREN_BROWSER or by the order of the usual
 * places, and what is advised when there is none. The tests on names share one temporary folder,
 * filled while the module loads and removed at the end; the variable is restored after each test.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, dirname, join, normalize } from "node:path";
import { afterAll, afterEach, expect, test, vi } from "vitest";
import { installAdvice } from "../system/installAdvice.ts";
import { browserPlaces, findBrowser } from "./findBrowser.ts";
import { noBrowser } from "./startError.ts";

const folder = mkdtempSync(join(tmpdir(), "inkwren-browser-"));
const inFolder = (path: string) => join(folder, path);
// Empty files will do, since they are only checked for being executable, never run. The program in
// b.app isn't called b, which forces the search through its folder.
for (const path of ["browser", "Any Name.app/Contents/MacOS/Any Name", "b.app/Contents/MacOS/c"]) {
  mkdirSync(dirname(inFolder(path)), { recursive: true });
  writeFileSync(inFolder(path), "", { mode: 0o755 });
}

afterEach(() => vi.unstubAllEnvs());
afterAll(() => rmSync(folder, { recursive: true }));

test.each([
  [inFolder("browser"), "browser"],
  [`"${inFolder("browser")}" `, "browser"],
  [inFolder("Any Name.app"), "Any Name.app/Contents/MacOS/Any Name"],
  [`${inFolder("b.app")}/`, "b.app/Contents/MacOS/c"],
])("the browser may be named as %j", (named, found) => {
  vi.stubEnv("INKWREN_BROWSER", named);
  expect(findBrowser()).toBe(inFolder(found));
});

// The empty name leaves the folder itself with a slash: it exists and passes the check for
// execution, but isn't a file.
test.each(["missing", "", "missing.app"])("a wrong path %j is named, not replaced", (named) => {
  vi.stubEnv("INKWREN_BROWSER", `${folder}/${named}`);
  expect(findBrowser).toThrow(`${folder}/${named}`);
});

// The snap folder leads the PATH and still comes last: /usr/bin fills places 0 to 5 with the six
// names, chromium-browser at 5, then chromium follows at 6 and 7 in the two snap folders.
test("a browser from the snap store is found without its folder in the PATH, after all others", () => {
  const places = browserPlaces("linux", { PATH: ["/snap/bin", "/usr/bin"].join(delimiter) });
  const placeOf = (path: string) => places.indexOf(normalize(path));
  const first = placeOf("/snap/bin/chromium");
  expect(first).toBeGreaterThan(placeOf("/usr/bin/chromium-browser"));
  expect(placeOf("/var/lib/snapd/snap/bin/chromium")).toBeGreaterThan(first);
});

test("the advice names the system's own package tool, or where none is sure the browser's page", () => {
  for (const os of ["darwin", "win32"] as const) expect(noBrowser(os)).toContain("https://");
  expect(installAdvice("chromium", (path) => path === "/usr/bin/pacman")).toContain(
    "sudo pacman -S chromium",
  );
  expect(installAdvice("chromium", () => false)).toContain("软件管理器");
});
