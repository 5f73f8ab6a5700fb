import { PICTURES } from "../../../shared/pictureAddresses.ts";
import { type Picture, readPicture } from "../../base/pictures.ts";
import type { Page } from "./page.ts";
import { readUiFile, type UiResponse } from "./uiFiles.ts";

export interface Ui {
  /** Where the page is: a reserved name that nothing but the engine's requests know, or Vite's. */
  origin: string;
  /** The built pages; without them the origin has a server of its own. */
  folder: string | null;
}

/** Whether the user's own browser opens an address that the window refused. */
export function isOutside(address: string, ui: Ui): boolean {
  return /^https?:\/\//.test(address) && new URL(address).origin !== ui.origin;
}

/**
 * Serves the UI's files and the creator's pictures and films without a port, and keeps the window on
 * them: a document from anywhere else is refused and its address handed over. All other requests go their
 * way untouched.
 */
export function answerRequests(
  page: Page,
  ui: Ui,
  onAddressRefused: (address: string) => void,
): void {
  page.on("Fetch.requestPaused", async ({ requestId, request, resourceType, frameId }) => {
    const { origin, pathname } = new URL(request.url);
    // The UI is one document: a link to any other would leave the window with an error page.
    if (origin !== ui.origin || (resourceType === "Document" && pathname !== "/")) {
      page.send("Fetch.failRequest", { requestId, errorReason: "Aborted" });
      if (frameId === page.id) onAddressRefused(request.url);
      return;
    }
    const answer = pathname.startsWith(PICTURES)
      ? pictureAnswer(await readPicture(pathname, request.headers.Range))
      : ui.folder && (await readUiFile(ui.folder, request.url));
    if (!answer) {
      page.send("Fetch.continueRequest", { requestId });
      return;
    }
    const { status, headers, body } = answer;
    page.send("Fetch.fulfillRequest", {
      requestId,
      responseCode: status,
      responseHeaders: Object.entries(headers).map(([name, value]) => ({ name, value })),
      body: body.toString("base64"),
    });
  });
  page.send("Fetch.enable", {
    patterns: [
      { urlPattern: "*", resourceType: "Document" },
      { urlPattern: `${ui.origin}${ui.folder ? "/" : PICTURES}*` },
    ],
  });
}

function pictureAnswer(picture: Picture | null): UiResponse {
  if (!picture) return { status: 404, headers: {}, body: Buffer.alloc(0) };
  const { type, body, part } = picture;
  const headers = { "content-type": type, "x-content-type-options": "nosniff" };
  if (!part) return { status: 200, headers, body };
  const last = part.start + body.length - 1;
  const range = { "content-range": `bytes ${part.start}-${last}/${part.size}` };
  return { status: 206, headers: { ...headers, ...range }, body };
}
