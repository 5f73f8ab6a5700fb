/*
 * Checks that readTyped gives back only the listed text fields, both for entries loaded through
 * the scripted api and for those typed in this run. Switches, numbers and the key are dropped, and
 * an unstored note reads as blank.
 */
import { expect, test, vi } from "vitest";
import { script } from "../../api/scriptedApi.ts";
import { readTyped, tellRead } from "../../stores/typed/typedPlaces.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

test("of a form that was closed only the texts come back, also of an older version's", async () => {
  const older = { label: "灯", temperature: 1.6, enabled: false, defaultChannel: true };
  script({ "typed.all": () => ({ "channelNotes/old": older }) });
  await readTyped();
  tellRead();
  const { channelNotes } = await import("./providerNotes.ts");
  expect(channelNotes.readTyped("old")).toEqual({ label: "灯", note: "" });

  channelNotes.type("new", { label: "海", apiKey: "secret", streaming: false, maxTokens: 9 });
  expect(channelNotes.readTyped("new")).toEqual({ label: "海", note: "" });
});
