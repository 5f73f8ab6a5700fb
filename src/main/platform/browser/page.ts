import type { Devtools, DevtoolsSession } from "./devtools.ts";
import { StartError } from "./startError.ts";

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
    devtools.closed.then(() => {
      pageClosed();
      reject(new StartError("窗口还没有打开就关闭了，请重新启动。"));
    });
    devtools.on("Target.attachedToTarget", ({ sessionId, targetInfo }) => {
      const { targetId, url } = targetInfo;
      if (pageId === undefined) {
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
