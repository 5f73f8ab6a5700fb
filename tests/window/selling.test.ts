import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { MockReply } from "../../src/main/selfcheck/mockLlm.ts";
import { downloads } from "./downloads.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

const SCRIPT = `【钩子】油锅还泡着？
【卖点】
1. 一杯水洗净
【口播】
0-3s：油锅别泡了
3-8s：一杯水就够
【CTA】点击下方`;

const BOARD = `| 镜号 | 时长 | 画面 | 口播 | 字幕 | 商品锁定说明 |
|---|---|---|---|---|---|
| 1 | 0-3s | 油锅特写 | 这是最好用的 | 别泡了 | 蓝色瓶身 |
| 2 | 24-30s | 倒一杯去油喷雾 | 一杯水就够 | | |`;

const PIXEL =
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";

/** Holds the product's pictures, and where exports land. */
const desk = mkdtempSync(join(tmpdir(), "selling-"));
const file = (name: string, content: Buffer) => {
  writeFileSync(join(desk, name), content);
  return join(desk, name);
};

let app: App;
let answer: MockReply;
const prompts: string[] = [];
const { press, sees, open, type } = handsOn(() => app.page);
beforeAll(async () => {
  app = await launchApp({
    model: {
      reply: ({ messages }) => {
        prompts.push(messages.at(-1)?.content ?? "");
        return answer;
      },
    },
  });
  const session = await app.page.browser().target().createCDPSession();
  await session.send("Browser.setDownloadBehavior", { behavior: "allow", downloadPath: desk });
  await app.page.evaluate(() => {
    const profile = { name: "去油喷雾", sellingPoints: ["一杯水洗净"], audience: "租房党" };
    localStorage.setItem("iw.productProfile", JSON.stringify(profile));
  });
  await open("selling");
});
afterAll(async () => {
  await app?.close();
  rmSync(desk, { recursive: true, force: true });
});

test("three pictures at most, and only their number leaves the page", async () => {
  await sees("可生成");
  const picture = file("瓶身.png", Buffer.from(PIXEL, "base64"));
  const pick = async (...files: string[]) => {
    const picker = await app.page.waitForSelector("main input[type=file]");
    await (picker as Awaited<ReturnType<typeof app.page.$<"input">>>)?.uploadFile(...files);
  };
  await pick(
    file("说明.txt", Buffer.from("水")),
    file("大图.png", Buffer.alloc(4 * 1024 ** 2 + 1)),
  );
  await sees("说明.txt 不是图片文件");
  await sees("大图.png 超过 4MB，请压缩后再上传");
  await pick(picture, picture);
  await sees("2/3");
  await pick(picture, picture);
  await expect.poll(() => app.page.$$eval("main img", ({ length }) => length)).toBe(3);

  answer = SCRIPT;
  await press("AI 生成种草脚本");
  await sees("油锅别泡了");
  expect(prompts.at(-1)).toContain("本机已上传 3 张");
  expect(prompts.at(-1)).not.toContain("base64");
});

test("a failed second run and a look at another page leave script and storyboard", async () => {
  answer = { status: 400, body: "busy" };
  await press("重新生成");
  await sees("生成失败");
  await sees("油锅别泡了");
  await press("生成分镜表");
  await sees("分镜生成失败");
  answer = SCRIPT.replace("点击下方", "点这里");
  await press("重新生成");
  await sees("点这里");
  await sees("下一步：生成分镜表");
  await expect.poll(() => app.page.$("main [role=alert]")).toBeNull();
  answer = BOARD;
  await press("生成分镜表");
  await sees("2 个镜头；逐镜生成后回填");
  expect(prompts.at(-1)).toContain("钩子：油锅还泡着？");
  await sees("命中 1 类风险词");
  await open("settings");
  await sees("系统设置");
  await open("selling");
  await sees("3 张（本机）");
  await sees("油锅特写");
});

test("a shot's task asks for an upright film of the locked product", async () => {
  await press("生成视频");
  await sees("待回填");
  const [task] = await app.page.evaluate(() => api.doubao.tasks());
  expect(task).toMatchObject({ nodeId: "selling-1", ratio: "9:16", durationSec: 5 });
  expect(task?.prompt).toContain("油锅特写；商品锁定：蓝色瓶身");
});

test("a corrected price is told at once, and a corrected name once the text is written anew", async () => {
  await press("商品");
  await type("价格", "36.9");
  await press("脚本");
  await sees("你改过价格，文字里可能还是原来的。");
  await press("生成分镜表");
  await sees("价格36.9");
  expect(prompts.at(-1)).toContain("价格：36.9");
  await app.page.evaluate(() => {
    const profile = { name: "净油喷雾", sellingPoints: ["一杯水洗净"], audience: "租房党" };
    localStorage.setItem("iw.productProfile", JSON.stringify(profile));
  });
  await open("product");
  await press("带入带货");
  await sees("换下的「去油喷雾；36.9");
  await press("出片");
  await sees("这里写的是「去油喷雾」，表单里现在是「净油喷雾」。");
  await sees("倒一杯去油喷雾");
  await sees("价格36.9");
  await sees("待回填");
});

test("the package holds the whole video and what is risky in it", async () => {
  await press("导出 JSON");
  await sees("已导出 JSON 并复制到剪贴板");
  const files = () => downloads(desk, ".json");
  await expect
    .poll(files)
    .toEqual([expect.stringMatching(/^inkwren-selling-去油喷雾-\d{8}-\d{4}\.json$/)]);
  const text = readFileSync(join(desk, files()[0] ?? ""), "utf8");
  expect(JSON.parse(text)).toMatchObject({
    request: { productName: "去油喷雾", price: "36.9", imageCount: 3 },
    script: { hook: "油锅还泡着？" },
    storyboard: [{ index: 1 }, { prompt: expect.stringContaining("时长约 6 秒") }],
    compliance: { passed: false, hits: [{ word: "最" }] },
  });
  expect(text).not.toContain("base64");
});

test("a storyboard that can't be read is shown, scanned and exported as it came", async () => {
  answer = "第一镜拍油锅，旁白说绝对干净。";
  await press("重新拆分镜");
  await sees("分镜原文如下");
  await sees("「绝对」：广告法高风险词");
  await press("导出 Markdown");
  await sees("已导出 MD");
  const files = () => downloads(desk, ".md");
  await expect.poll(files).toHaveLength(1);
  const text = readFileSync(join(desk, files()[0] ?? ""), "utf8");
  expect(text).toContain("第一镜拍油锅");
  expect(text).toContain("- 「绝对」×1");
});
