/*
 * Writes a small UI into a temporary folder once, then asks readUiFile for addresses in it as the
 * page would. The checks look at the status, the headers and the body, above all at how the policy
 * in the header fits the HTML that comes with it.
 */
import { createHash } from "node:crypto";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { readUiFile } from "./uiFiles.ts";

const root = mkdtempSync(join(tmpdir(), "砚羽 ui-"));
afterAll(() => rmSync(root, { recursive: true }));
const ui = join(root, "ui");
const script = "\n  document.title = '砚羽';\n";
/**
 * The file on disk has CRLF while the test hashes the text with LF, since the engine normalizes
 * line ends before it hashes a script.
 */
const scriptOnWindows = script.replaceAll("\n", "\r\n");
// Its path begins with that of the UI folder, so a prefix check without the separator at the end
// would let it through.
mkdirSync(join(root, "ui-other"));
mkdirSync(join(ui, "assets"), { recursive: true });
writeFileSync(join(root, "ui-other/secret.js"), "secret");
writeFileSync(join(root, "secret.js"), "secret");
writeFileSync(join(ui, "assets/主 页.js"), "page");
writeFileSync(
  join(ui, "index.html"),
  `<style>a{}</style><script>${scriptOnWindows}</script><script type="module" src="./a.js"></script>`,
);

const get = (path: string) => readUiFile(ui, `http://inkwren.localhost${path}`);

test("the first page comes with a policy that lets its own inline script run, and no other", async () => {
  const { status, headers } = await get("/?from=start");
  const hash = createHash("sha256").update(script).digest("base64");
  expect(status).toBe(200);
  expect(headers["content-type"]).toBe("text/html; charset=utf-8");
  expect(headers["x-dns-prefetch-control"]).toBe("off");
  // The semicolon right after the hash shows that the script with a src, whose text is empty, adds
  // no hash.
  expect(headers["content-security-policy"]).toContain(`script-src 'self' 'sha256-${hash}';`);
});

test("each document has a nonce of its own for styles", async () => {
  const documents = [await get("/"), await get("/")];
  const nonces = documents.map(({ headers, body }) => {
    const nonce = /<style nonce="(.{20,})">/.exec(body.toString())?.[1];
    expect(headers["content-security-policy"]).toContain(`style-src 'self' 'nonce-${nonce}';`);
    return nonce;
  });
  expect(nonces[0]).not.toBe(nonces[1]);
});

test("a file has its type; what is missing or outside the folder isn't found", async () => {
  const { headers, body } = await get("/assets/%E4%B8%BB%20%E9%A1%B5.js");
  expect(headers["content-type"]).toBe("text/javascript; charset=utf-8");
  expect(body.toString()).toBe("page");
  // The URL parser itself resolves "%2e%2e", which leaves a missing file inside the folder;
  // "..%2f" becomes a way out only after decoding, and the prefix check stops it. "%ff" isn't
  // UTF-8, so decoding throws, and a folder or a name with a null byte fails in readFile.
  for (const path of [
    "/missing.js",
    "/assets",
    "/%2e%2e/secret.js",
    "/..%2fsecret.js",
    "/..%2fui-other%2fsecret.js",
    "/%ff",
    "/index.html%00",
  ]) {
    expect((await get(path)).status, path).toBe(404);
  }
});
