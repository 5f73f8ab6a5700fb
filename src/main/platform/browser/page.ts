import type { Devtools, DevtoolsSession } from "./devtools.ts";
import { StartError } from "./startError.ts";

/** An engine that asks something before it opens the window would have us wait for ever. */
const PAGE_PATIENCE_MS = 60_000;

export interface Page extends DevtoolsSession {
  /** Names the page's window and its main frame alike. */
  id: string;
  closed: Promise<void>;
}

/** The engine's first page; every later one is closed at once and its address handed over. */
export function onlyPage(
  devtools: Devtools,
  onAddressRefused: (address: string) => void,
): Promise<Page> {
  return new Promise((resolve, reject) => {
    let pageId: string | undefined;
    let pageClosed = () => {};
    const closed = new Promise<void>((done) => {
      pageClosed = done;
    });
    const fail = () => reject(new StartError("窗口还没有打开就关闭了，请重新启动。"));
    const patience = setTimeout(fail, PAGE_PATIENCE_MS);
    devtools.closed.then(() => {
      pageClosed();
      fail();
    });
    devtools.on("Target.attachedToTarget", ({ sessionId, targetInfo }) => {
      const { targetId, url } = targetInfo;
      if (pageId === undefined) {
        clearTimeout(patience);
        pageId = targetId;
        resolve({ ...devtools.session(sessionId), id: targetId, closed });
      } else if (!url.startsWith("devtools:")) {
        devtools.send("Target.closeTarget", { targetId });
        onAddressRefused(url);
      }
    });
    devtools.on("Target.detachedFromTarget", ({ targetId }) => {
      if (targetId === pageId) pageClosed();
    });
    devtools.send("Target.setAutoAttach", {
      autoAttach: true,
      waitForDebuggerOnStart: false,
      flatten: true,
      filter: [{ type: "page" }],
    });
  });
}
