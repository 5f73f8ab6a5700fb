// Runs in the page before any script of its own.
import { createApi } from "./api.ts";
import { RECEIVE, SEND, type ToPage } from "./messages.ts";
import { textReceiver } from "./sentTexts.ts";
import { stayInWindow } from "./stayInWindow.ts";

const page = globalThis as unknown as Record<string, unknown>;
const send = page[SEND] as ((json: string) => void) | undefined;

if (send && window === window.top) {
  delete page[SEND];
  const { api, receive } = createApi((message) => send(JSON.stringify(message)));
  Object.defineProperty(page, "api", { value: Object.freeze(api) });
  const read = textReceiver();
  Object.defineProperty(page, RECEIVE, { value: (json: string) => receive(read(json) as ToPage) });
  stayInWindow();
}
