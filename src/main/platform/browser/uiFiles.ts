import { createHash, randomBytes } from "node:crypto";
import { readFile } from "node:fs/promises";
import { extname, join, sep } from "node:path";

export interface UiResponse {
  status: number;
  headers: Record<string, string>;
  body: Buffer;
}

const CONTENT_TYPES: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".json": "application/json; charset=utf-8",
  ".txt": "text/plain; charset=utf-8",
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".webp": "image/webp",
  ".ico": "image/x-icon",
  ".woff2": "font/woff2",
};

/** Answers the page's request for one of the UI's own files. */
export async function readUiFile(folder: string, url: string): Promise<UiResponse> {
  const path = pathOf(folder, url);
  const body = path && (await readFile(path).catch(() => null));
  if (!body) return { status: 404, headers: {}, body: Buffer.alloc(0) };
  const type = CONTENT_TYPES[extname(path).toLowerCase()] ?? "application/octet-stream";
  const headers: Record<string, string> = {
    "content-type": type,
    "cache-control": "no-store",
    "x-content-type-options": "nosniff",
    "referrer-policy": "no-referrer",
    // Else the engine looks up the hosts of all links that it shows, and a model may write anything into one.
    "x-dns-prefetch-control": "off",
  };
  if (!type.startsWith("text/html")) return { status: 200, headers, body };
  const html = body.toString("utf8");
  const nonce = randomBytes(16).toString("base64");
  headers["content-security-policy"] = contentSecurityPolicy(html, nonce);
  return { status: 200, headers, body: Buffer.from(withStyleNonce(html, nonce)) };
}

/** Null for an address that leads out of the folder. */
function pathOf(folder: string, url: string): string | null {
  try {
    const name = decodeURIComponent(new URL(url).pathname);
    const path = join(folder, name === "/" ? "index.html" : name);
    return path.startsWith(join(folder, sep)) ? path : null;
  } catch {
    return null;
  }
}

/** The page reads the nonce from its own style, for the styles that it writes while it runs. */
function withStyleNonce(html: string, nonce: string): string {
  return html.replaceAll("<style>", `<style nonce="${nonce}">`);
}

/** Inline scripts are known by their hashes, styles by the document's nonce; no others count. */
function contentSecurityPolicy(html: string, styleNonce: string): string {
  return [
    "default-src 'none'",
    `script-src 'self' ${scriptHashes(html)}`,
    `style-src 'self' 'nonce-${styleNonce}'`,
    "style-src-attr 'unsafe-inline'",
    "font-src 'self'",
    "img-src 'self' http: https: data: blob:",
    "media-src 'self' http: https: data: blob:",
    "connect-src 'self'",
    "base-uri 'none'",
    "form-action 'none'",
  ].join("; ");
}

function scriptHashes(html: string): string {
  const elements = html.matchAll(/<script(?:\s[^>]*)?>([\s\S]*?)<\/script>/gi);
  // The engine reads every line end as a line feed.
  return Array.from(elements, ([, text = ""]) => text.replace(/\r\n?/g, "\n"))
    .filter((text) => text !== "")
    .map((text) => `'sha256-${createHash("sha256").update(text).digest("base64")}'`)
    .join(" ");
}
