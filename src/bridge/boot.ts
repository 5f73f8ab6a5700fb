// Runs in the page before any script of its own.
import { createApi } from "./api.ts";
import { tellWhenLeaving } from "./leaving.ts";
import { RECEIVE, SEND, type ToPage } from "./messages.ts";
import { pieceJoiner, piecesOf } from "./pieces.ts";
import { pageCanvas } from "./sentCanvas.ts";
import { pageEnd } from "./sentTexts.ts";
import { stayInWindow } from "./stayInWindow.ts";

const page = globalThis as unknown as Record<string, (json: string) => void>;

if (window === window.top) {
  const end = pageEnd();
  const canvas = pageCanvas();
  const join = pieceJoiner();
  const { api, receive } = createApi((message) => {
    // The engine may add its function after this script has run.
    for (const piece of piecesOf(end.write(canvas.pack(message)))) page[SEND]?.(piece);
  });
  Object.defineProperty(page, "api", { value: Object.freeze(api) });
  Object.defineProperty(page, RECEIVE, {
    value(piece: string) {
      const json = join(piece);
      if (json) receive(canvas.hear(end.read(json) as ToPage));
    },
  });
  stayInWindow(api.app.openExternal);
  tellWhenLeaving();
}
