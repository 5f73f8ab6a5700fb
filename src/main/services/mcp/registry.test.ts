/*
 * Drives the connector operations through a test core and checks both what they answer and what
 * lands in mcp.json. The test of sealed values starts three cores over one data root, so that each
 * reads what the one before it wrote, and the key ring it is given decides whether a header value
 * can be opened.
 */
import { randomBytes } from "node:crypto";
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import { expect, test } from "vitest";
import type { McpServerPatch } from "../../../shared/types/mcp.ts";
import { newDataRoot, startTestCore } from "../../testing/testCore.ts";

const HTTP = { name: "检索", transport: "http", url: "https://mcp.example/mcp" } as const;

test("a connector gets what it was added without; null clears a field", async () => {
  const core = await startTestCore();
  // None of these values is usable as it stands: the blank name and the unknown transport fall
  // back to defaults, null for enabled counts as true, and the null command is dropped.
  const odd = { name: " ", transport: "sse", command: null, enabled: null } as unknown;
  const [added] = await core.invoke("mcp.add", odd as McpServerPatch);
  expect(added).toEqual({
    id: expect.stringMatching(/^mcp-[0-9a-z]+-[0-9a-z]{4}$/),
    name: "未命名连接器",
    transport: "stdio",
    args: [],
    enabled: true,
    source: "local",
    installedAt: expect.any(String),
  });
  const id = added?.id ?? "";
  await core.invoke("mcp.update", id, { command: "npx", args: ["-y"] });
  // The id in the patch must not take effect, null removes the command set just before, and args,
  // which the patch doesn't name, stay.
  const [changed] = await core.invoke("mcp.update", id, { ...HTTP, id: "x", command: null });
  expect(changed).toEqual({ ...added, ...HTTP, args: ["-y"] });
  expect(core.readJson("data", "mcp.json")).toEqual({ servers: [changed] });

  const preset = { slug: "mcp-fetch", name: "fetch", command: "uvx" };
  // New connectors go to the end of the list, so the installed one comes second. Its slug is kept
  // as marketSlug only.
  const [, installed] = await core.invoke("mcp.installMarket", preset);
  expect(installed).toMatchObject({ name: "fetch", source: "market", marketSlug: "mcp-fetch" });
  expect(installed).not.toHaveProperty("slug");
  expect(await core.invoke("mcp.remove", id)).toEqual([installed]);
  expect(await core.invoke("mcp.list")).toMatchObject({
    servers: [installed],
    status: [{ id: installed?.id, name: "fetch", connected: false, tools: [] }],
  });
});

test("header values are sealed in the file, and one that can't be opened now stays", async () => {
  const root = newDataRoot();
  const ring = randomBytes(32);
  const first = await startTestCore(root, ring);
  const file = first.path("data", "mcp.json");
  const headers = { Authorization: "Bearer sk-1", "X-Plain": "" };
  await first.invoke("mcp.add", { ...HTTP, headers });
  expect(readFileSync(file, "utf8")).not.toContain("sk-1");
  // The names stay readable in headers with empty values; the sealed text lies beside them in
  // headersEnc.
  expect(first.readJson("data", "mcp.json")).toMatchObject({
    servers: [{ headers: { Authorization: "", "X-Plain": "" } }],
  });

  const locked = await startTestCore(root, randomBytes(32));
  const { servers } = await locked.invoke("mcp.list");
  expect(servers[0]?.headers).toEqual({ Authorization: "", "X-Plain": "" });
  // With another ring the value reads as empty. Saving finds that same empty value remembered with
  // its sealed text and writes the text back, so a rename doesn't lose the header.
  await locked.invoke("mcp.update", servers[0]?.id ?? "", { name: "改名" });

  const third = await startTestCore(root, ring);
  expect((await third.invoke("mcp.list")).servers).toMatchObject([{ name: "改名", headers }]);
});

test("without string encryption header values last for the run; older files are read", async () => {
  const root = newDataRoot();
  const core = await startTestCore(root);
  const file = core.path("data", "mcp.json");
  mkdirSync(dirname(file), { recursive: true });
  const headers = { Authorization: "Bearer sk-old" };
  // Here the value lies in the clear and there is no headersEnc, so it is taken as it stands.
  writeFileSync(file, JSON.stringify({ servers: [{ id: "a", ...HTTP, headers }] }));
  const [changed] = await core.invoke("mcp.update", "a", { enabled: false });
  // The running core still knows the value, though the save has just emptied it in the file.
  expect(changed?.headers).toEqual(headers);
  expect(readFileSync(file, "utf8")).not.toContain("sk-old");
});
