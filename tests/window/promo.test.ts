/*
 * Takes a product from its profile through the promo wizard: plans, storyboard, video task and
 * exported package. The scripted model notes each prompt, so the tests can check which product a
 * request was about as well as what the window shows. Profile, form and finished film may each
 * speak of another product, and much of the run is about keeping them apart. The tests continue
 * from the page and film of the one before and need their order.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { MockReply } from "../../src/main/selfcheck/mockLlm.ts";
import { downloads } from "./downloads.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";
import { systemBrowser } from "./systemBrowser.ts";

const PLANS = `## 方案一：灯下
- 一句话创意：一盏台灯等一个人写完
- 开场钩子：灯灭了，字还在
## 方案二：远行
- 一句话创意：把书房装进背包`;

/**
 * Two shots, the second without a 文案, so a shot may lack a line and still count.
 */
const BOARD = `### 镜头 1 ｜ 0-3s
- 画面：书桌上亮起一盏台灯
- 文案：最好的夜晚
### 镜头 2 ｜ 24-30s
- 画面：背包合上`;

const LINK = "https://lamp.example";

const browser = systemBrowser();

let app: App;
let answer: MockReply | Promise<MockReply>;
/**
 * Holds the last message of every request in order, so at(-1) is the newest prompt.
 */
const prompts: string[] = [];
const { press, sees, open, shown, type, pasted } = handsOn(() => app.page);
beforeAll(async () => {
  app = await launchApp({
    env: browser.env,
    model: {
      reply: ({ messages }) => {
        prompts.push(messages.at(-1)?.content ?? "");
        return answer;
      },
    },
  });
  // The session belongs to the whole browser, not to one page, and sends downloads into the test's
  // own folder, where they can be found and later removed.
  const session = await app.page.browser().target().createCDPSession();
  await session.send("Browser.setDownloadBehavior", {
    behavior: "allow",
    downloadPath: browser.folder,
  });
  await open("product");
});
afterAll(async () => {
  // The app is closed first, since its browser may still be using the folder that is removed next.
  await app?.close();
  browser.remove();
});

const field = (label: string) => app.page.waitForSelector(`::-p-aria([name="${label}"])`);

/**
 * Waits for the file whose name has the product in it, then parses it. The first match is taken,
 * so a product name should be exported only once in a run.
 */
async function exported(product: string) {
  await press("导出 JSON");
  const file = () =>
    downloads(browser.folder, ".json").find((name) => name.startsWith(`inkwren-promo-${product}-`));
  await expect.poll(file).toBeDefined();
  return JSON.parse(readFileSync(join(browser.folder, file() ?? ""), "utf8"));
}

test("nobody leaves the studio without the profile, which goes along into the wizard", async () => {
  await type("产品名", "砚台灯");
  await type("参考链接", LINK);
  await type("卖点（可多条，最多 12 条）", " 不伤眼 ");
  await app.page.keyboard.press("Enter");
  // Name, link and one selling point make 3 of the 5.
  await sees("3/5 项已填");
  // Makes every save to web storage fail. The built-in function stays in the page behind a handle,
  // since a function can't be sent to the test as a value, and is put back through that handle
  // further down.
  const setItem = await app.page.evaluateHandle(() => {
    const { setItem } = Storage.prototype;
    Storage.prototype.setItem = () => {
      throw new Error("full");
    };
    return setItem;
  });
  // Leaving must be refused while the profile can't be saved, so the count is still on the screen.
  // The same step succeeds once saving works again.
  await open("settings");
  await sees("产品档案没有保存");
  await sees("3/5 项已填");
  await setItem.evaluate((own) => {
    Storage.prototype.setItem = own;
  });
  await open("settings");
  await sees("系统设置");
  await open("promoVideo");
  await sees("档案已带入");
  await sees("不伤眼");
});

test("a storyboard that fails, and a look at another page, cost nothing", async () => {
  await type("一句话介绍", "只照亮书桌");
  answer = PLANS;
  await press("AI 生成方案");
  await sees("共 2 个方向");
  expect(prompts.at(-1)).toContain("一句话介绍：只照亮书桌");
  expect(prompts.at(-1)).toContain(`参考链接：${LINK}`);
  // Without this press the first plan would be the one used, as the export of 灯下 shows later.
  await press("选这个方向");
  await sees("会把「远行」拆成逐镜脚本");

  answer = BOARD;
  await press("生成完整分镜脚本");
  await sees("共 2 个镜头");
  expect(prompts.at(-1)).toContain("标题：远行");
  // A failed run must leave the earlier storyboard standing.
  answer = { status: 400, body: "busy" };
  await press("重新拆分镜");
  await sees("生成失败");
  await sees("书桌上亮起一盏台灯");

  let reply = (_: MockReply) => {};
  // Keeps the request open, so that the wizard can be left while it is still running.
  answer = new Promise((resolve) => {
    reply = resolve;
  });
  await press("重新拆分镜");
  await sees("正在重新拆分镜…");
  await open("product");
  await sees("最近产出2/5");
  // It ends while its wizard isn't shown, and is among the recent ones all the same.
  reply(`好的，以下是完整分镜：\n${BOARD}\n### 镜头 3 ｜ 30s\n- 画面：天亮\n\n如需调整请告诉我！`);
  // The reply had an introduction, a third shot and a closing remark; the wizard must make exactly
  // 3 shots of it.
  await sees("最近产出3/5");
  await press("带入宣传片");
  await sees("共 3 个镜头");
  await press("需求");
  expect(await (await field("一句话介绍"))?.evaluate((input) => input.textContent)).toBe(
    "只照亮书桌",
  );
  await press("3出片");
});

test("a shot becomes a task, whether or not the system's browser opens", async () => {
  // From here on the system's browser fails to open, yet the task must be made all the same.
  browser.breakDown();
  await press("生成视频");
  await sees("系统浏览器没有打开");
  await sees("再生成一条");
  await press("回填链接");
  await app.page.keyboard.type("D:/clips/1.mp4");
  await app.page.keyboard.press("Enter");
  await sees("已回填，任务标记为完成");
  await sees("复制路径");
  const [task] = await app.page.evaluate(() => api.doubao.tasks());
  expect(task).toMatchObject({
    nodeId: "promo-1",
    status: "done",
    ratio: "16:9",
    durationSec: 5,
    localPath: "D:/clips/1.mp4",
  });
  // A path on the disk belongs in localPath and must not be taken for a web address.
  expect(task).not.toHaveProperty("videoUrl");
  await press("删除");
  await sees("删除后就不能再从这里打开它");
  // The task has to stay: the package exported next must contain its video.
  await press("取消");
});

test("the package holds the whole film", async () => {
  await press("导出 Markdown");
  await sees("已导出 MD 并复制到剪贴板");
  const files = () => downloads(browser.folder, ".md");
  // Exactly one file, with 8 digits for the day and 4 for the time in its name.
  await expect
    .poll(files)
    .toEqual([expect.stringMatching(/^inkwren-promo-砚台灯-\d{8}-\d{4}\.md$/)]);
  const text = readFileSync(join(browser.folder, files()[0] ?? ""), "utf8");
  expect(text).toContain("### 远行");
  expect(text).toContain("- 一句话介绍：只照亮书桌");
  expect(text).toContain("### 镜头 3 ｜ 30s");
  expect(text).toContain("- 视频：D:/clips/1.mp4");
  expect(await pasted()).toBe(text);
});

test("while the form tells of the next product, text and film stay the first one's", async () => {
  await press("需求");
  await type("产品名", "旅行包");
  await press("3出片");
  await sees("这里写的是「砚台灯」，表单里现在是「旅行包」。");
  await press("再生成一条");
  // A second video made now must still be about the product of the film, not the one just typed
  // into the form.
  await expect
    .poll(() =>
      app.page.evaluate(async () => (await api.doubao.tasks()).map((task) => task.prompt)),
    )
    .toEqual(Array(2).fill(expect.stringContaining("主体：砚台灯；")));
  const film = await exported("砚台灯");
  expect(film).toMatchObject({ request: { productName: "砚台灯" }, plan: { title: "远行" } });
  await press("回看方案");
  // Splitting the old plan anew keeps to the product that the plan was made for.
  answer = BOARD;
  await press("生成完整分镜脚本");
  await sees("共 2 个镜头");
  expect(prompts.at(-1)).toContain("产品名：砚台灯");

  // New plans are made from the form, so the request names 旅行包 and the first product's link must
  // not slip in.
  answer = PLANS;
  await press("重新生成");
  await sees("共 2 个方向");
  expect(prompts.at(-1)).toContain("产品名：旅行包");
  expect(prompts.at(-1)).not.toContain(LINK);
  answer = BOARD;
  await press("生成完整分镜脚本");
  // The earlier video is still listed, under its own product. The new film's shot has none yet, so
  // nothing offers to make another.
  await sees("砚台灯 · 镜头 1");
  expect(await shown()).not.toContain("再生成一条");
  expect(await shown()).not.toContain("这里写的是");
  // The profile is still the first one's.
  expect(await exported("旅行包")).toMatchObject({
    product: { name: "旅行包", referenceUrl: "" },
    request: { referenceUrl: "" },
  });

  await press("需求");
  await type("目标受众", "背包客");
  await press("3出片");
  await sees("你改过目标受众，文字里可能还是原来的。");
  await press("重新拆分镜");
  // The changed audience goes into the storyboard request at once, while the notice stays because
  // the plans were written before the change.
  await expect.poll(() => prompts.at(-1)).toContain("目标人群：背包客");
  // Its plans are still those from before.
  await sees("共 2 个镜头");
  await sees("你改过目标受众");
  await sees("产品档案里的「砚台灯」没有带入这里。");
  await press("改用档案");
  await sees("换下的「旅行包");
  await sees("档案已带入");
});

test("the next product begins anew, though it has no name yet", async () => {
  await open("product");
  await press("换一个产品");
  await sees("一共只留最新的 5 条");
  await press("清空档案");
  await press("带入宣传片");
  await sees("待填写");
  expect(await (await field("产品名"))?.evaluate((input) => input.getAttribute("value"))).toBe("");
});

test("an idea gets its name into the storyboard, which calls nobody away from the form", async () => {
  // The product has no name here, so its film is exported under the word product.
  await type("一句话介绍", "等人回家的灯");
  answer = PLANS;
  await press("AI 生成方案");
  await sees("共 2 个方向");
  answer = BOARD;
  await press("生成完整分镜脚本");
  await sees("共 2 个镜头");
  await press("需求");
  await type("产品名", "候灯");
  await press("3出片");
  answer = { status: 400, body: "busy" };
  await press("重新拆分镜");
  await sees("生成失败");
  // The film is still the one without a name, and has its plan.
  expect(await exported("product")).toMatchObject({ plan: { title: "灯下" } });
  await press("回看方案");
  // Held open once more, so that the storyboard arrives while someone is typing in the form.
  let reply = (_: MockReply) => {};
  answer = new Promise((resolve) => {
    reply = resolve;
  });
  await press("生成完整分镜脚本");
  await expect.poll(() => prompts.at(-1)).toContain("【选定方向】");
  // The name given afterwards now belongs to the nameless idea and goes along with its plan.
  expect(prompts.at(-1)).toContain("产品名：候灯");
  await press("需求");
  await type("目标受众", "晚归");
  reply(BOARD);
  await sees("分镜已生成，可在「出片」查看");
  // Typed without another click after the reply has come. The field must still have the focus, so
  // that 晚归 and 的人 join into one text.
  await app.page.keyboard.type("的人");
  const audience = await field("目标受众");
  expect(await audience?.evaluate((input) => (input as HTMLInputElement).value)).toBe("晚归的人");
  await press("3出片");
  await sees("产品候灯");
});
