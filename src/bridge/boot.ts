// Runs in the page before any script of its own.
import { createApi } from "./api.ts";
import { tellWhenLeaving } from "./leaving.ts";
import { RECEIVE, SEND, type ToPage } from "./messages.ts";
import { pageEnd } from "./sentTexts.ts";
import { stayInWindow } from "./stayInWindow.ts";

const page = globalThis as unknown as Record<string, (json: string) => void>;

if (window === window.top) {
  const end = pageEnd();
  // The engine may add its function after this script has run.
  const { api, receive } = createApi((message) => page[SEND]?.(end.write(message)));
  Object.defineProperty(page, "api", { value: Object.freeze(api) });
  let unfinished = "";
  Object.defineProperty(page, RECEIVE, {
    value(piece: string, isLast: boolean) {
      const json = unfinished + piece;
      unfinished = isLast ? "" : json;
      if (isLast) receive(end.read(json) as ToPage);
    },
  });
  stayInWindow(api.app.openExternal);
  tellWhenLeaving();
}
