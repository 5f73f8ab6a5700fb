/*
 * Checks the app's window against its surroundings: calls over the bridge, addresses that lead
 * away, dropped files, downloads, the screen's size and closing. The tests share one app, except
 * the one for the laptop's screen, which launches its own. Its environment comes from
 * `systemBrowser`, whose record of opened addresses shows what left the window. The last test
 * closes the shared window, so no test that needs it can come after. Several run on Linux only.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { PAGE_LEAVES } from "../../src/bridge/leaving.ts";
import { SEND } from "../../src/bridge/messages.ts";
import { piecesOf } from "../../src/bridge/pieces.ts";
import { type App, launchApp } from "./launch.ts";
import { systemBrowser } from "./systemBrowser.ts";

const browser = systemBrowser();
/**
 * Without the trim, a newline at the end would add an empty entry.
 */
const opened = () => browser.opened().trim().split("\n");

let app: App;
beforeAll(async () => {
  // With the home folder set to the browser's folder, downloads land in its Downloads, where a
  // later test reads them.
  app = await launchApp({ env: { ...browser.env, HOME: browser.folder } });
});
afterAll(async () => {
  await app?.close();
  browser.remove();
});

test("texts cross the bridge as they are, and a failure as its bare sentence", async () => {
  // Holds what tends to break when text is put into script or encoded: line separators, quotes, a
  // backslash, halves of surrogate pairs that have no UTF-8 form, a closing script tag, a NUL and
  // a whole emoji.
  const odd = "a\u2028b\u2029\"\\' \ud800 x \udc00 </script>\0😀";
  const title = await app.page.evaluate(async (text) => {
    const { id } = await api.sessions.create({ title: text });
    // Compared inside the page, so that the way back to the test can't alter the text before it is
    // judged.
    return (await api.sessions.get(id))?.title === text;
  }, odd);
  expect(title).toBe(true);
  const failure = await app.page.evaluate(() =>
    api.sessions.rename("missing", "x").catch((error) => String(error)),
  );
  // A Chinese character must follow "Error: " directly, so an error code or a second prefix in
  // front of the sentence fails.
  expect(failure).toMatch(/^Error: \p{Script=Han}/u);
});

test("only our own page may call, neither a frame in it nor another page in its place", async () => {
  // Joined into one string, as the test hands over each message in a single call.
  const whole = (message: string) => [...piecesOf(message)].join("");
  const call = (title: string) =>
    whole(JSON.stringify({ id: 1, operation: "sessions.create", args: { 0: { title } } }));
  await app.page.evaluate(
    ([send, fromFrame, ...fromPage]) => {
      const frame = document.body.appendChild(document.createElement("iframe"));
      (frame.contentWindow as unknown as Record<string, (json: string) => void>)[send]?.(fromFrame);
      const own = globalThis as unknown as Record<string, (json: string) => void>;
      // The malformed messages go first, so the good call after them also shows that the bridge
      // still works after bad input.
      for (const message of fromPage) own[send]?.(message);
      frame.remove();
    },
    [SEND, call("框架"), ...["{", "null", "{}"].map(whole), call("自己")] as const,
  );
  // The page put in the app's place makes the same kind of call from its own script.
  const script = `${SEND}(${JSON.stringify(call("别处"))})`;
  await app.page.goto(`data:text/html,<script>${encodeURIComponent(script)}</script>`);
  await app.page.waitForFunction(() => "api" in globalThis);
  const titles = () =>
    app.page.evaluate(async () => (await api.sessions.list()).map(({ title }) => title));
  // This title is waited for first. The frame's call was sent before it, so by then that call's
  // absence from the list means something.
  await expect.poll(titles).toContain("自己");
  expect(await titles()).not.toContain("框架");
  expect(await titles()).not.toContain("别处");
});

test.runIf(process.platform === "linux")(
  "the window keeps to its page: web addresses open outside, anything else nowhere",
  async () => {
    const home = app.page.url();
    await app.page.evaluate((leaves) => {
      // Marks the page if it is told that it is being left. None of the links below may cause
      // that, as the page stays; the last line of the test looks for the mark.
      addEventListener(leaves, () => document.body.setAttribute("data-left", ""));
      const follow = (href: string, attributes: Partial<HTMLAnchorElement> = {}) => {
        const link = Object.assign(document.createElement("a"), { href, ...attributes });
        document.body.append(link);
        link.click();
        link.remove();
      };
      follow("https://example.com/blank", { target: "_blank", rel: "noopener noreferrer" });
      window.open("https://example.com/script", "_blank", "noopener");
      // A right click on a link is no wish to open it, so "menu" is missing from the addresses
      // expected below.
      const rightClick = new MouseEvent("auxclick", { button: 2, bubbles: true });
      const menuLink = Object.assign(document.createElement("a"), {
        href: "https://example.com/menu",
        target: "_blank",
      });
      document.body.append(menuLink);
      menuLink.dispatchEvent(rightClick);
      menuLink.remove();
      follow("mailto:someone@example.com");
      follow("file:///etc/hostname");
      // A relative address, resolved against the page's own. Like the mail, file and blob
      // addresses around it, it must not reach the system's browser.
      follow("chapter.md");
      follow(URL.createObjectURL(new Blob(["<p>"], { type: "text/html" })));
      follow("https://example.com/here");
    }, PAGE_LEAVES);
    // This name hides the outer `browser` within the test, while `opened` goes on reading the
    // outer one.
    const browser = await app.page.browser().target().createCDPSession();
    await browser.send("Target.createTarget", { url: "https://example.com/tab" });
    // Sorted because the order of arrival isn't fixed. The whole list is compared, so one address
    // too many fails too.
    await expect
      .poll(() => opened().toSorted())
      .toEqual(["blank", "here", "script", "tab"].map((path) => `https://example.com/${path}`));
    const urls = async () => (await app.page.browser().pages()).map((page) => page.url());
    await expect.poll(urls).toEqual([home]);
    expect(await app.page.$("[data-left]")).toBeNull();
  },
);

test.runIf(process.platform === "linux")("the page hears when no browser starts", async () => {
  browser.breakDown();
  const failure = await app.page.evaluate(() =>
    api.publish.openPlatform("toutiao").catch((error) => String(error)),
  );
  // Repaired before the expectation, so that a failure there doesn't leave the browser broken for
  // later tests.
  browser.repair();
  expect(failure).toContain("系统浏览器没有打开");
});

test("a file dropped on a text is refused before the text hears of it", async () => {
  const isRefused = await app.page.evaluate(() => {
    const text = document.body.appendChild(document.createElement("textarea"));
    let wasRefused = false;
    // The listener sits on the text itself, so `defaultPrevented` can be true here only if another
    // listener refused the drop earlier on its way down.
    text.addEventListener("drop", (event) => {
      wasRefused = event.defaultPrevented;
    });
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File(["旧稿"], "旧稿.txt"));
    // Has to be cancelable, or preventDefault would do nothing. The dispatch returns after the
    // listeners have run, so the flag can be read right away.
    text.dispatchEvent(new DragEvent("drop", { dataTransfer, bubbles: true, cancelable: true }));
    text.remove();
    return wasRefused;
  });
  expect(isRefused).toBe(true);
});

test.runIf(process.platform === "linux")("the window fits a laptop's screen", async () => {
  const laptop = await launchApp({ screenSize: "1280x680" });
  // Registered at once, so the second app is closed even when the expectation fails.
  onTestFinished(laptop.close);
  const isWithin = () =>
    laptop.page.evaluate(
      () =>
        screenX + outerWidth <= screen.availWidth && screenY + outerHeight <= screen.availHeight,
    );
  await expect.poll(isWithin).toBe(true);
});

test("a draft's picture crosses the bridge once and shows from its file", async () => {
  const size = await app.page.evaluate(async () => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 30, height: 20 });
    const [draft] = await api.publish.save({ images: [canvas.toDataURL()] });
    const image = new Image();
    image.src = draft?.images?.[0] ?? "";
    await image.decode();
    // A data URL doesn't begin with the page's origin, so true means that the saved picture has an
    // address there. The 30 by 20 show that it is the one drawn.
    return [image.src.startsWith(location.origin), image.naturalWidth, image.naturalHeight];
  });
  expect(size).toEqual([true, 30, 20]);
});

test.runIf(process.platform === "linux")("downloads land under free names, unasked", async () => {
  for (const text of ["一", "二"]) {
    await app.page.evaluate((content) => {
      const href = URL.createObjectURL(new Blob([content]));
      Object.assign(document.createElement("a"), { href, download: "大纲.md" }).click();
    }, text);
    const name = text === "一" ? "大纲.md" : "大纲 (1).md";
    const read = () => {
      try {
        return readFileSync(join(browser.folder, "Downloads", name), "utf8");
      } catch {
        return null;
      }
    };
    // The first file has to be there before the second download starts, or it would be open which
    // of them gets the plain name.
    await expect.poll(read).toBe(text);
  }
});

test("what the page saves while its window closes is stored, even if that takes a while", async () => {
  const id = await app.page.evaluate(async (leaves) => {
    const session = await api.sessions.create();
    const project = await api.projects.create({
      kind: "novel",
      title: "长夜",
      premise: "",
      target: {},
    });
    addEventListener(leaves, () => {
      // Keeps the page busy for 600 ms while it is leaving. The two calls after it are not
      // awaited, and both still have to be stored.
      const until = performance.now() + 600;
      while (performance.now() < until);
      api.projects.update(project.id, { premise: "最后一句" });
      api.sessions.rename(session.id, "最后的名字");
    });
    // Put off by a timer so that the id can get back to the test before the window closes.
    setTimeout(() => api.window.close());
    return project.id;
  }, PAGE_LEAVES);
  // The files are read only after the core has closed; before that a write could still be under
  // way.
  await new Promise((resolve) => app.run.core.once("close", resolve));
  const stored = (path: string) => readFileSync(join(app.dataRoot, path), "utf8");
  expect(stored(`projects/${id}.json`)).toContain("最后一句");
  expect(stored("data/sessions.json")).toContain("最后的名字");
});
