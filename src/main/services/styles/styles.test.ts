/*
 * Checks the style catalog against a feed served by the test and a store in the data folder of a
 * test core. The style functions are called directly, but a core is started first in each test.
 * Covered are syncing and its failures, the user's own presets, and a store file that can't be
 * parsed.
 */
import { existsSync, mkdirSync, writeFileSync } from "node:fs";
import { expect, test } from "vitest";
import type { StylePreset } from "../../../shared/types/catalog.ts";
import { startTestCore } from "../../testing/testCore.ts";
import { startTestFeed } from "../../testing/testFeed.ts";
import { setSettings } from "../settings/settings.ts";
import { getStyleCatalog, removeLocalStyle, saveLocalStyle, syncStyles } from "./styles.ts";

/**
 * The blank id makes saving invent one, the spaces around the name are trimmed, the empty genre
 * stays empty, and "remote" is overwritten with "local".
 */
const preset: StylePreset = {
  ...{ id: "", name: " 水墨 ", kind: "camera-language", genre: "", description: "" },
  ...{ prompt: "淡墨", updatedAt: "", source: "remote" },
};

// The feed address already has a query, so the kind is joined with "&". The items without content
// and the null are dropped, and the lists are found under "items" as well as "styles".
test("pulls both kinds of presets, and keeps them when the feed fails", async () => {
  const feed = await startTestFeed({
    "/styles?v=1&kind=bible": {
      items: [
        {
          id: 7,
          name: "古风",
          kind: "bible",
          content: " 青瓦 ",
          genres: ["玄幻", "仙侠"],
          version: 2,
        },
        { name: "no content" },
      ],
    },
    "/styles?v=1&kind=prompt": { styles: [{ name: "赛博", content: "霓虹", genres: [] }, null] },
  });
  const core = await startTestCore();
  setSettings({ styleFeedUrl: `${feed.origin}/styles?v=1` });
  // Nothing has been asked yet, so this call syncs by itself.
  const synced = await getStyleCatalog();
  expect(synced).toEqual({
    presets: [
      {
        ...{ id: "7", name: "古风", kind: "style-bible", genre: "玄幻·仙侠", description: "" },
        ...{ prompt: "青瓦", version: "2", updatedAt: synced.syncedAt, source: "remote" },
      },
      {
        ...{ id: "style-赛博", name: "赛博", kind: "prompt-style", genre: "general" },
        ...{ description: "", prompt: "霓虹", updatedAt: synced.syncedAt, source: "remote" },
      },
    ],
    syncedAt: expect.any(String),
    feedUrl: `${feed.origin}/styles?v=1`,
    complete: true,
  });

  // One kind now fails and the other brings an empty list. That still counts as an answer, so
  // there is no error and the old presets stay.
  feed.answers = { "/styles?v=1&kind=prompt": { items: [] } };
  expect(await syncStyles()).not.toHaveProperty("error");
  feed.answers = {};
  // Without the refresh the catalog would come from the store, as the feed was asked a moment ago.
  const failed = await getStyleCatalog({ refresh: true });
  expect(failed).toMatchObject({ complete: true, error: "服务器返回错误（HTTP 404）。" });
  expect(failed.presets).toEqual(synced.presets);

  // A second core on the same data folder reads the presets from the file. The time of the last
  // asking is stored too, even after a failure, so no request goes out.
  const asked = feed.requests.length;
  await core.quit();
  const next = await startTestCore(core.platform.userDataDir);
  expect((await getStyleCatalog()).presets).toEqual(synced.presets);
  expect(feed.requests.length).toBe(asked);
  await next.quit();
});

test("keeps the user's own presets", async () => {
  const core = await startTestCore();
  const ids = ({ presets }: { presets: StylePreset[] }) => presets.map(({ id }) => id);
  saveLocalStyle({ ...preset, id: "old" });
  // A new preset goes to the front, so the first one is the one just added, ahead of "old".
  const [added] = saveLocalStyle(preset).presets;
  expect(added).toMatchObject({
    name: "水墨",
    kind: "camera-language",
    genre: "",
    source: "local",
  });
  expect(added?.id).toMatch(/^style-水墨-[0-9a-z]{6}$/);

  // Replacing keeps the place in the list: "old" stays second.
  const replaced = saveLocalStyle({ ...preset, id: "old", prompt: "浓墨" });
  expect(replaced.presets.map(({ prompt }) => prompt)).toEqual(["淡墨", "浓墨"]);
  // A preset with a blank prompt is passed over without an error, and the unchanged catalog comes
  // back.
  expect(saveLocalStyle({ ...preset, prompt: " " }).presets).toEqual(replaced.presets);
  expect(ids(removeLocalStyle("old"))).toEqual([added?.id]);
  expect(core.readJson("data", "styles.json")).toEqual({ remote: [], local: [added] });
  await core.quit();
});

test("an unreadable file is set aside, not overwritten", async () => {
  const core = await startTestCore();
  mkdirSync(core.path("data"), { recursive: true });
  writeFileSync(core.path("data", "styles.json"), '{"local": [');
  expect(saveLocalStyle(preset).presets).toHaveLength(1);
  expect(existsSync(core.path("data", "styles.json.damaged"))).toBe(true);
  await core.quit();
});
