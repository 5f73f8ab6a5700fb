/*
 * Drives the skill shop, the connector shop and the chat's skill palette against a mock site and a
 * mock market on this machine; one test runs a real MCP server as a child of the core. The tests
 * share the app, the mocks and the installed skills, so order matters: the skill that the first
 * test drops into the folder is expected again in the list of the third. Faults and changed
 * entries are set on the mocks directly, while the program is running. The last test quits the
 * program.
 */
import { execFileSync } from "node:child_process";
import { mkdirSync, writeFileSync } from "node:fs";
import { createRequire } from "node:module";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { afterAll, beforeAll, expect, test } from "vitest";
import { MOCK_SITE_ITEMS } from "../../src/main/selfcheck/mockMarketItems.ts";
import { startMockMarket, startMockSite } from "../../src/main/selfcheck/mockMarkets.ts";
import type { MockService } from "../../src/main/selfcheck/mockService.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

/**
 * An absolute path to the server's script, since it is put into a command line that the core runs.
 */
const EVERYTHING = createRequire(import.meta.url).resolve(
  "@modelcontextprotocol/server-everything/dist/index.js",
);

let app: App;
let services: MockService[] = [];
/** What the model was told of itself last. */
let persona = "";

const { press, pressAround, goTo, sees, shown, type } = handsOn(() => app.page);
beforeAll(async () => {
  services = await Promise.all([startMockSite(MOCK_SITE_ITEMS), startMockMarket()]);
  // The site comes first and the market second. The tests that take only the site out of
  // `services` rely on this order.
  const [site, market] = services;
  app = await launchApp({
    env: { INKWREN_SITE_URL: site?.origin ?? "", INKWREN_MARKET_URL: market?.origin ?? "" },
    model: {
      reply: ({ messages }) => {
        persona = messages[0]?.content ?? "";
        return "好的。";
      },
    },
  });
});
afterAll(async () => {
  await app?.close();
  await Promise.all(services.map((service) => service.close()));
});

test("a skill dropped into the folder is in the chat's palette a moment later", async () => {
  await goTo("对话");
  await pressAround("新建会话");
  const composer = await app.page.waitForSelector("textarea[aria-label=创作指令]:enabled");
  // The palette is opened before the skill exists, so the skill has to appear without the palette
  // being opened again.
  await composer?.type("/");
  await sees("没有匹配的技能");
  const folder = join(app.dataRoot, "skills", "poetry");
  mkdirSync(folder);
  writeFileSync(join(folder, "SKILL.md"), "---\nname: 古体诗\ndescription: 按平仄写诗\n---\n");
  await sees("按平仄写诗");
  await app.page.keyboard.press("Escape");
  await app.page.evaluate(async () => {
    const [session] = await api.sessions.list();
    // Awaited to its end, so the mock has been asked and `persona` holds the system prompt of this
    // chat.
    await api.sessions.chat({ sessionId: session?.id ?? "", content: "你会什么？" });
  });
  expect(persona).toContain("- 古体诗：按平仄写诗");
});

test("a word is searched for once the input method has made it", async () => {
  const [site] = services as [MockService];
  // The search words of all calls to the site so far; a call without `q` adds nothing.
  const searches = () =>
    site.calls.flatMap((call) => new URL(call, site.origin).searchParams.get("q") ?? []);
  await goTo("技能商店");
  await sees("官网在线 · v2.3.0");
  await app.page.locator("::-p-aria(搜索官网技能)").click();
  const input = await app.page.createCDPSession();
  // The text as it stands while the input method is still composing, with the cursor behind its 9
  // characters.
  const composition = { text: "xuan'nian", selectionStart: 9, selectionEnd: 9 };
  await input.send("Input.imeSetComposition", composition);
  // Longer than the search waits for the next letter.
  await pause(600);
  await input.send("Input.insertText", { text: "悬念" });
  await sees("「悬念」· 共 1 个条目");
  // Exactly one search: the unfinished letters, left standing for 600 ms, must not have caused
  // another.
  expect(searches()).toEqual(["悬念"]);
  await press("清空搜索");
});

test("skills are found in both markets, installed, and deleted again", async () => {
  await goTo("技能商店");
  await sees("官网在线 · v2.3.0");
  await press("查看 悬念钩子 详情");
  await press("安装到本机");
  await sees("已安装 悬念钩子（v2.1.0）");
  await app.page.keyboard.press("Escape");

  await press("第三方技能市场");
  await type("搜索技能", "短剧");
  await app.page.keyboard.press("Enter");
  await sees("「短剧」· 1 个技能");
  await press("短剧节拍");
  await sees("结尾留钩子");
  // Limited to the footer of the dialog, so that the same word elsewhere on the page isn't
  // clicked.
  await app.page.locator("[role=dialog] footer ::-p-text(安装)").click();
  await sees("「短剧节拍」安装成功");
  await app.page.keyboard.press("Escape");

  await press("卸载技能 短剧节拍");
  await press("卸载");
  await sees("技能已卸载");
  expect(await shown()).toMatch(/短剧节拍.*未安装/);
  const skills = await app.page.evaluate(() => api.skills.listLocal());
  // The skill from the site and the one dropped into the folder by the first test stay; only the
  // one from the market is gone.
  expect(skills.map(({ namespace, id }) => `${namespace}/${id}`).sort()).toEqual([
    "inkwren/cliff-hooks",
    "local/poetry",
  ]);
});

test.each([
  ["MCP 商店", "网页摘录"],
  ["技能商店", "悬念钩子"],
])("the %s says once that its site doesn't answer, and asks again", async (page, first) => {
  const [site] = services as [MockService];
  // From here on requests to the site get a 503, until the fault is taken back below.
  site.fault = () => ({ status: 503, body: "" });
  await goTo(page);
  await sees("暂时连不上官");
  // The page may say once that the site is away, but neither add an error of its own nor claim
  // that there are 0 entries.
  expect(await shown()).not.toMatch(/不可达|请求失败|0 个(条目|结果)/);
  site.fault = () => undefined;
  await press("重新连接");
  await sees(first);
});

test.each([
  ["MCP 商店", "网页摘录", "一键安装", "「网页摘录」已安装"],
  ["技能商店", "素材书架", "添加到连接器", "已添加连接器「素材书架」"],
])("what the %s doesn't show isn't installed", async (page, name, install, installed) => {
  const added = () => app.page.evaluate(async () => (await api.mcp.list()).servers);
  await goTo(page);
  await press(`查看 ${name} 详情`);
  await sees("复制 JSON");
  const item = MOCK_SITE_ITEMS.find((candidate) => candidate.name === name);
  // The entry is changed in place after the page has shown it, so the dialog is now out of date.
  // The first press on install must only show the change; the second one installs what has been
  // seen.
  Object.assign(item ?? {}, { mcpConfig: { ...item?.mcpConfig, usage: "刚刚换过" } });
  await press(install);
  await sees(`「${name}」的连接配置刚刚有变动`);
  await sees("刚刚换过");
  expect(await added()).toEqual([]);
  await press(install);
  await sees(installed);
  const [server] = await added();
  expect(server?.name).toBe(name);
  // The next case expects an empty list of connectors when it starts.
  await app.page.evaluate((id) => api.mcp.remove(id), server?.id ?? "");
  await app.page.keyboard.press("Escape");
});

test("a connector is added by its command line, tested and called, and ends with the program", async () => {
  await goTo("MCP 商店");
  await press("设置 → 连接器");
  await sees("市场一键安装（示例）");
  await goTo("MCP 商店");
  await app.page.locator("[role=tab]::-p-text(我的连接器)").click();
  await press("新增连接器");
  await type("连接器名称", "样样都有");
  await type("启动命令", "node");
  // The quotes keep the path one argument even if it has spaces; with `stdio` that makes the 2
  // items.
  await type("参数（空格分隔，含空格的参数用双引号包裹）", `"${EVERYTHING}" stdio`);
  await sees("解析为参数数组：2 项");
  await press("添加连接器");
  await press("测试");
  await sees("连接正常 · ");
  const call = async (tool: string, args: object) => {
    await app.page.locator(`[role=dialog] button ::-p-text(${tool})`).click();
    await type("参数（JSON）", JSON.stringify(args));
    await press("调用工具");
  };
  await call("echo", { message: "雨夜" });
  await sees("Echo: 雨夜");

  await call("echo", {});
  await sees("工具没有执行成功");

  // Fifteen seconds leave time to kill the server while the call is still running.
  await call("trigger-long-running-operation", { duration: 15, steps: 3 });
  await sees("调用中…");
  // The last process found is the innermost one: the server rather than the shell around it.
  for (const pid of serverProcesses().slice(-1)) process.kill(pid);
  await sees("MCP 进程已退出");
  // No step in between starts the server again, so this call has to bring up a new process.
  await call("echo", { message: "又来了" });
  await sees("Echo: 又来了");

  // Listed before the program quits, because the search starts from the core's process id. Were
  // the list empty, the check at the end would pass without proving anything.
  const processes = serverProcesses();
  expect(processes).not.toEqual([]);
  await app.quit();
  await expect.poll(() => processes.filter(isAlive)).toEqual([]);
});

/** What the core has started to run the real server: a shell, then the server itself. */
function serverProcesses(): number[] {
  const list = execFileSync("ps", ["-eo", "pid=,ppid=,args="], { encoding: "utf8" });
  const found = [app.run.core.pid ?? 0];
  // Follows the chain of parents down from the core. With the core as 100, the line `101 100 sh …`
  // adds 101 and then `102 101 node …` adds 102, which gives [101, 102]. A process counts only if
  // its parent was found on an earlier line; a server that someone else started is left out.
  for (const line of list.split("\n").filter((text) => text.includes("server-everything"))) {
    const [pid = 0, parent = 0] = line.trim().split(/\s+/).map(Number);
    if (found.includes(parent)) found.push(pid);
  }
  return found.slice(1);
}

/**
 * Signal 0 is not delivered; it only checks for the process. The call throws when there is none,
 * which counts as not alive.
 */
function isAlive(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}
