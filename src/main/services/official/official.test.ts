import { afterEach, expect, test, vi } from "vitest";
import { BRAND } from "../../../shared/brand.ts";
import { startTestCore } from "../../testing/testCore.ts";

afterEach(() => void vi.unstubAllGlobals());

test.each([
  { case: "no body", answer: new Response(""), expected: { ok: true, version: "" } },
  {
    case: "its health",
    answer: Response.json({ ok: true, version: 2.1, uptime: 60 }),
    expected: { ok: true, version: "2.1", uptime: 60 },
  },
  { case: "that it is ill", answer: Response.json({ ok: false }), expected: { ok: false } },
  {
    case: "an error",
    answer: Response.json({ error: "维护中" }, { status: 503 }),
    expected: { ok: false, version: "", error: "维护中" },
  },
])("a site that tells $case", async ({ answer, expected }) => {
  vi.stubGlobal("fetch", async () => answer);
  const core = await startTestCore();
  expect(await core.invoke("official.status")).toMatchObject({
    ...expected,
    baseUrl: BRAND.siteUrl,
  });
});

test("only pages of the site are opened", async () => {
  const core = await startTestCore();
  for (const path of [undefined, "skills", "/docs"]) await core.invoke("official.openSite", path);
  const { siteUrl } = BRAND;
  expect(core.platform.openedAddresses).toEqual([siteUrl, `${siteUrl}/skills`, `${siteUrl}/docs`]);
});
