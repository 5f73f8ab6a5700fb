const SWITCHES = [
  "--remote-debugging-pipe",
  "--window-size=1440,900",
  "--class=Inkwren",
  "--lang=zh-CN",
  "--no-first-run",
  "--no-default-browser-check",
  "--disable-background-mode",
  "--disable-background-networking",
  "--disable-breakpad",
  "--disable-client-side-phishing-detection",
  "--disable-component-update",
  "--disable-default-apps",
  "--disable-domain-reliability",
  "--disable-extensions",
  "--disable-features=msForceBrowserSignIn",
  "--disable-search-engine-choice-screen",
  "--disable-sync",
  "--hide-crash-restore-bubble",
  "--metrics-recording-only",
  "--block-new-web-contents",
  // Otherwise the page of a minimised or covered window saves up to a minute late.
  "--disable-background-timer-throttling",
  "--disable-backgrounding-occluded-windows",
  // On Windows the engine would start itself again, without the pipe to us.
  "--do-not-de-elevate",
  "--edge-skip-compat-layer-relaunch",
  // The engine keeps no secrets, and its own key store would ask the user for a password.
  "--password-store=basic",
  "--use-mock-keychain",
];

/** The sandbox refuses to run as root; the last two keep that from showing and from failing. */
const ROOT_SWITCHES = ["--no-sandbox", "--test-type", "--disable-dev-shm-usage"];

/** macOS chooses the language of menus and dialogs by this, not by the engine's own switch. */
const MAC_LANGUAGE = ["-AppleLanguages", "(zh-CN)"];

export function engineArguments(
  os: NodeJS.Platform,
  isRoot: boolean,
  profile: string,
  address: string,
): string[] {
  return [
    ...SWITCHES,
    ...(isRoot ? ROOT_SWITCHES : []),
    `--user-data-dir=${profile}`,
    `--app=${address}`,
    ...(os === "darwin" ? MAC_LANGUAGE : []),
  ];
}
