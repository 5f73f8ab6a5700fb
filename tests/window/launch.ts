import { type ChildProcess, spawn } from "node:child_process";
import { mkdirSync, mkdtempSync, readFileSync, writeFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import type { ClickOptions, Page } from "puppeteer-core";
import { type MockLlmOptions, startMockLlm } from "../../src/main/selfcheck/mockLlm.ts";
import type { BridgeApi } from "../../src/shared/contract.ts";
import type { AppSettings, Theme } from "../../src/shared/types/settings.ts";
import { BUILT_PROGRAM } from "../builtProgram.ts";
import { connect, eventually, forgetPort, observedBrowser } from "./observe.ts";
import { openScreen } from "./screen.ts";

declare global {
  /** The bridge, for what a test runs inside the page. */
  const api: BridgeApi;
}

export const PROGRAM = join(BUILT_PROGRAM, "main/main.js");
const SCREENSHOTS = fileURLToPath(new URL("../../screenshots", import.meta.url));

/** A proxy that refuses: looking for a server outside may take seconds, at the end of the core too. */
const NO_NETWORK = { http_proxy: "http://127.0.0.1:9", https_proxy: "http://127.0.0.1:9" };

export interface LaunchOptions {
  /** Starts this in the place of the program that is tested everywhere else. */
  program?: string;
  width?: number;
  height?: number;
  /** A screen of this size, on which the window stays as it opens: "1366x768". Linux only. */
  screenSize?: string;
  theme?: Theme;
  /** Further settings that the first start finds in the data folder. */
  settings?: Partial<AppSettings>;
  /** Starts the stand-in model server and makes it the channel in use. */
  model?: MockLlmOptions;
  env?: Record<string, string>;
}

interface Run {
  /** The core's process. */
  core: ChildProcess;
  startedAt: number;
  page: Page;
}

export interface App {
  /** The window's page; another one after each restart. */
  readonly page: Page;
  /** The present run; another one after each restart. */
  readonly run: Run;
  dataRoot: string;
  /** What the core is started with. */
  env: NodeJS.ProcessEnv;
  /** What the core printed since the first start. */
  output(): string;
  /** Saves what the window shows under `screenshots/`. */
  screenshot(name: string): Promise<void>;
  /** Ends the application in order; answers its exit code. */
  quit(): Promise<number | null>;
  /** Starts the application again on the same data, ending it in order if it still runs. */
  restart(): Promise<void>;
  /** Ends whatever still runs and removes the data. */
  close(): Promise<void>;
}

/** Starts the built application in a real window, on a data root of its own. */
export async function launchApp(options: LaunchOptions = {}): Promise<App> {
  const {
    program = PROGRAM,
    width = 1440,
    height = 900,
    theme = "dark",
    settings,
    model,
  } = options;
  const folder = mkdtempSync(join(tmpdir(), "砚羽 测试-"));
  const dataRoot = join(folder, "data");
  const profile = join(dataRoot, "engine");
  const screen = await openScreen(options.screenSize);
  const env = {
    ...screen.env,
    ...NO_NETWORK,
    ...options.env,
    INKWREN_DATA_DIR: dataRoot,
    INKWREN_BROWSER: observedBrowser(folder),
  };
  const mock = model && (await startMockLlm(model));
  const skillsDir = join(dataRoot, "skills");
  mkdirSync(skillsDir, { recursive: true });
  patchSettingsFile(dataRoot, { theme, skillsDir, ...settings });

  let output = "";
  let core: ChildProcess | undefined;
  let exited: Promise<number | null> = Promise.resolve(null);

  async function start(): Promise<Run> {
    // Without a key store the channel's key lasts for one run only.
    if (mock) patchSettingsFile(dataRoot, channelTo(mock.baseUrl));
    forgetPort(profile);
    const startedAt = Date.now();
    const started = spawn(process.execPath, [program], { env, stdio: ["ignore", "pipe", "pipe"] });
    core = started;
    exited = new Promise((resolve) => started.once("close", resolve));
    for (const stream of [started.stdout, started.stderr]) {
      stream.setEncoding("utf8").on("data", (text: string) => {
        output += text;
      });
    }
    const hasEnded = () => started.exitCode !== null || started.signalCode !== null;
    const browser = await connect(profile, hasEnded);
    const page = await eventually(hasEnded, async () => {
      for (const candidate of await browser.pages()) {
        if (await candidate.evaluate(() => "api" in globalThis)) return candidate;
      }
    });
    if (!options.screenSize) await resize(page, width, height);
    // A page that glides takes its buttons from under the pointer.
    await page.emulateMediaFeatures([{ name: "prefers-reduced-motion", value: "reduce" }]);
    // The engine drops keys and clicks that come before the page's first picture.
    await page.waitForFunction(() => performance.getEntriesByType("paint").length > 0);
    waitForElements(page);
    return { core: started, startedAt, page };
  }

  function quit() {
    core?.kill("SIGTERM");
    return exited;
  }

  async function close() {
    await quit();
    screen.close();
    await mock?.close();
    // The engine of a core that was killed may still be writing.
    await rm(folder, { recursive: true, force: true, maxRetries: 20 });
  }

  let run = await start().catch(async (error) => {
    await close();
    throw new Error(`${error.message}\n${output}`);
  });
  return {
    get page() {
      return run.page;
    },
    get run() {
      return run;
    },
    dataRoot,
    env,
    output: () => output,
    async screenshot(name) {
      mkdirSync(SCREENSHOTS, { recursive: true });
      await run.page.screenshot({ path: join(SCREENSHOTS, `${name}.png`) });
    },
    quit,
    async restart() {
      await quit();
      run = await start();
    },
    close,
  };
}

/** A message may stand before the card that it is about: what a hand goes to is waited for. */
function waitForElements(page: Page): void {
  for (const hand of ["click", "hover", "focus"] as const) {
    const act = page[hand].bind(page);
    page[hand] = async (selector: string, options?: ClickOptions) => {
      await page.waitForSelector(selector);
      await act(selector, options);
    };
  }
}

function patchSettingsFile(dataRoot: string, patch: Partial<AppSettings>): void {
  const folder = join(dataRoot, "data");
  const file = join(folder, "settings.json");
  mkdirSync(folder, { recursive: true });
  let stored = {};
  try {
    stored = JSON.parse(readFileSync(file, "utf8"));
  } catch {
    // The first start.
  }
  writeFileSync(file, JSON.stringify({ ...stored, ...patch }));
}

function channelTo(baseUrl: string): Partial<AppSettings> {
  const models = ["mock-model"];
  const provider = { id: "mock", label: "模拟模型", baseUrl, apiKey: "mock-key", models };
  return {
    providers: [{ ...provider, enabled: true, isCustom: true }],
    activeProviderId: "mock",
    activeModel: "mock-model",
  };
}

async function resize(page: Page, width: number, height: number): Promise<void> {
  const session = await page.createCDPSession();
  const { windowId } = await session.send("Browser.getWindowForTarget");
  await session.send("Browser.setWindowBounds", { windowId, bounds: { width, height } });
  await session.detach();
}
