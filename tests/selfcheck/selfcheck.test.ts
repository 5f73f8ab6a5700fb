import { execFile } from "node:child_process";
import {
  cpSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { copyFolder, ROOT } from "../../scripts/builds.mjs";
import { MOCK_MARKET_SKILLS } from "../../src/main/selfcheck/mockMarketItems.ts";
import { startMockMarket, startMockSite } from "../../src/main/selfcheck/mockMarkets.ts";
import { newDataRoot, startTestCore } from "../../src/main/testing/testCore.ts";
import { BUILT_PROGRAM } from "../builtProgram.ts";

const SKILL = { slug: "ui-new", name: "写作界面", version: "1.0.0" };
const SUITES = ["_INSTALL", "_ACCOUNT", "_DOUBAO", "_OFFICIAL", "_V31", "_PIPELINE"];

/** The built program in a folder whose name a shell would take apart. */
function installedProgram(): string {
  const folder = mkdtempSync(join(tmpdir(), "砚羽 #1 自检-"));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  copyFolder(join(BUILT_PROGRAM, "main"), join(folder, "main"));
  cpSync(join(ROOT, "package.json"), join(folder, "package.json"));
  symlinkSync(join(ROOT, "node_modules"), join(folder, "node_modules"), "junction");
  return join(folder, "main/main.js");
}

async function startServices() {
  const market = await startMockMarket([...MOCK_MARKET_SKILLS, SKILL]);
  const site = await startMockSite();
  onTestFinished(market.close);
  onTestFinished(site.close);
  return {
    services: [market, site],
    addresses: { INKWREN_MARKET_URL: market.origin, INKWREN_SITE_URL: site.origin },
  };
}

interface Outcome {
  code: number | null;
  lines: string[];
}

function selfCheck(program: string, env: Record<string, string>): Promise<Outcome> {
  return new Promise((resolve) => {
    const own = { TM_SMOKE: "1", DISPLAY: "", TM_GATEWAY_BASE: "", ...env };
    const child = execFile(
      process.execPath,
      [program],
      { env: { ...process.env, ...own } },
      (_, output) => resolve({ code: child.exitCode, lines: output.trimEnd().split("\n") }),
    );
  });
}

/** Every file with its text and the time of its last change. */
function stateOf(folder: string): [name: string, text: string, changedAt: number][] {
  return readdirSync(folder, { recursive: true, encoding: "utf8" })
    .sort()
    .map((name) => {
      const path = join(folder, name);
      const info = statSync(path);
      return [name, info.isFile() ? readFileSync(path, "base64") : "", info.mtimeMs];
    });
}

test("every suite passes on the built program and leaves the creator's data alone", async () => {
  const { addresses } = await startServices();
  const core = await startTestCore();
  await core.invoke("projects.create", { kind: "novel", title: "山", premise: "", target: {} });
  await core.invoke("sessions.create", { title: "夜" });
  const capcutBaseUrl = "https://ann:own-key@cut.example/v2?key=own-key";
  await core.invoke("settings.set", { theme: "light", capcutBaseUrl });
  await core.quit();
  const before = stateOf(core.path());
  const temporary = newDataRoot();
  const left = join(temporary, "inkwren-selfcheck-killed");
  mkdirSync(left);
  utimesSync(left, 0, 0);

  const { code, lines } = await selfCheck(installedProgram(), {
    // As `set NAME=1 && …` in the Windows shell has it.
    ...Object.fromEntries(["", ...SUITES].map((name) => [`TM_SMOKE${name}`, "1 "])),
    ...addresses,
    INKWREN_DATA_DIR: core.path(),
    TMPDIR: temporary,
    TEMP: temporary,
  });
  expect(lines.filter((line) => line.startsWith("  FAIL"))).toEqual([]);
  expect(lines.at(-1)).toBe("[SMOKE] 完成：80 项，失败 0");
  expect(code).toBe(0);
  expect(lines.join("\n")).not.toContain("own-key");
  expect(stateOf(core.path())).toEqual(before);
  expect(readdirSync(temporary)).toEqual([]);
});

test("a service that is down fails its own lines and the exit code", async () => {
  const { addresses, services } = await startServices();
  for (const service of services) service.fault = () => ({ status: 503, body: "" });
  const { code, lines } = await selfCheck(installedProgram(), {
    TM_SMOKE_OFFICIAL: "1",
    TM_SMOKE_PIPELINE: "true",
    ...addresses,
    INKWREN_DATA_DIR: newDataRoot(),
  });
  const failures = lines.filter((line) => line.startsWith("  FAIL"));
  expect(failures.map((line) => line.split(/\s+/)[2])).toEqual([
    "market.search",
    "market.top",
    "official.status",
    "official.market-list",
    "official.market-detail",
    "official.styles",
    "official.install-skill",
    "official.install-mcp",
    "official.update-feed",
  ]);
  expect(failures.every((line) => line.includes("HTTP 503"))).toBe(true);
  expect(lines.at(-1)).toBe("[SMOKE] 完成：21 项，失败 9");
  expect(code).toBe(1);
});

test("a data folder that can't be used or made gets a sentence", async () => {
  const file = join(newDataRoot(), "file");
  writeFileSync(file, "");
  const folder = { INKWREN_DATA_DIR: join(file, "砚羽") };
  const { code, lines } = await selfCheck(installedProgram(), folder);
  expect(lines).toEqual([
    expect.anything(),
    expect.stringMatching(/^ {2}FAIL {2}数据文件夹 — .*不能读取或写入（ENOTDIR）/),
    "[SMOKE] 完成：1 项，失败 1",
  ]);
  expect(code).toBe(1);
});
