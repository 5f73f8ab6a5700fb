/*
 * Feeds the core stored files with odd values in them and checks that its answers still fit the
 * shapes the pages rely on. The first test writes a whole data folder per run and asks every
 * listed operation; the second puts odd works beside a running core. Both judge an answer by
 * reading it through its shape, which has to hand back the very same object.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { OperationName } from "../shared/contract.ts";
import { isRecord } from "../shared/isRecord.ts";
import { flag, list, orNull, readAs, record, type Shape, text } from "../shared/shape.ts";
import { gatewayInfo } from "../shared/types/account.ts";
import { capcutDraft } from "../shared/types/capcut.ts";
import { modelCatalog, stylePreset } from "../shared/types/catalog.ts";
import { doubaoAccountStatus, doubaoConfig, doubaoVideoTask } from "../shared/types/doubao.ts";
import { mcpServerConfig } from "../shared/types/mcp.ts";
import { project, projectBrief } from "../shared/types/project.ts";
import { publishDraft } from "../shared/types/publish.ts";
import { session } from "../shared/types/session.ts";
import { appSettings } from "../shared/types/settings.ts";
import { oddVariants, WHOLE_FILES, WHOLE_PROJECT, withOddEntries } from "./testing/oddRecords.ts";
import { newDataRoot, startTestCore } from "./testing/testCore.ts";

// Requests fail at once, so no answer depends on a network; the module's other exports stay real.
vi.mock("./base/http.ts", async (original) => {
  const away = () => Promise.reject(new Error("no server is there"));
  return { ...(await original<object>()), getJson: away, fetchWhole: away };
});

/** What the pages read, and what they count on. */
const ANSWERS: Partial<Record<OperationName, Shape<unknown>>> = {
  "settings.get": appSettings,
  "sessions.list": list(session),
  "mcp.list": record({ servers: list(mcpServerConfig) }),
  "doubao.config": doubaoConfig,
  "doubao.accounts": list(record({ name: text(), enabled: flag(), status: doubaoAccountStatus })),
  "doubao.tasks": list(doubaoVideoTask),
  "publish.drafts": list(publishDraft),
  "capcut.list": list(capcutDraft),
  "styles.catalog": record({ presets: list(stylePreset), syncedAt: text() }),
  "models.catalog": modelCatalog,
  "account.status": record({ gateway: orNull(gatewayInfo) }),
  "projects.list": list(projectBrief),
};

/** A sound record comes back from its shape as the same object. */
function expectSound(answer: unknown, shape: Shape<unknown>, name: string): void {
  const read = readAs(shape, answer)?.value;
  // Only where they differ is it worth telling how.
  if (read !== answer) expect(answer, name).toEqual(read);
  // Identity is asked for even after the comparison above, because toEqual overlooks fields that
  // are undefined.
  expect(read === answer, name).toBe(true);
}

beforeEach(() => {
  // Complaints about the odd values are expected here and would only fill the output.
  vi.spyOn(console, "error").mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
});

test("one odd value in any file of the data folder breaks no answer", async () => {
  // A list holds all of them at once, a record one at a time.
  const versions = Object.entries(WHOLE_FILES).map(([name, whole]) => ({
    name,
    contents: [withOddEntries(whole), ...(isRecord(whole) ? oddVariants(whole) : [])],
  }));
  // The file with the most versions sets the number of runs. The others begin again: with 3
  // versions, run 4 writes the one at index 1.
  const runs = Math.max(...versions.map(({ contents }) => contents.length));
  for (let run = 0; run < runs; run += 1) {
    // Each run gets a folder of its own, so nothing that an earlier core wrote gets in.
    const root = newDataRoot();
    mkdirSync(join(root, "data"));
    for (const { name, contents } of versions) {
      const content = JSON.stringify(contents[run % contents.length]);
      writeFileSync(join(root, "data", name), content);
    }
    const core = await startTestCore(root);
    for (const [name, shape] of Object.entries(ANSWERS)) {
      expectSound(await core.invoke(name as OperationName), shape, `${name} in run ${run}`);
    }
  }
});

test("one odd value in a work hides neither the work nor what is sound in it", async () => {
  const core = await startTestCore();
  // Listing once before the files exist makes the second list prove that works which arrive later
  // are noticed.
  await core.invoke("projects.list");
  // The first work, odd-0, has all the odd entries at once; each of the others is a single
  // variant.
  const works = [withOddEntries(WHOLE_PROJECT), ...oddVariants(WHOLE_PROJECT)];
  works.forEach((work, place) => {
    writeFileSync(core.path("projects", `odd-${place}.json`), JSON.stringify(work));
  });
  const briefs = await core.invoke("projects.list");
  // A work that can't be read in full still has to be listed, so the counts must agree.
  expect(briefs).toHaveLength(works.length);
  expectSound(briefs, list(projectBrief), "projects.list");
  for (const { id } of briefs) expectSound(await core.invoke("projects.get", id), project, id);

  // The sample's own chapter tells which content has to come through.
  const [chapter] = WHOLE_PROJECT.volumes[0]?.chapters ?? [];
  const read = await core.invoke("projects.get", "odd-0");
  expect(read?.volumes[0]?.chapters[0]).toMatchObject({ content: chapter?.content });
  // The sound alias has to stay, whatever becomes of an odd one beside it.
  expect(read?.characters[0]).toMatchObject({
    name: "阿澜",
    role: "旁白",
    aliases: expect.arrayContaining(["小澜"]),
  });
});
