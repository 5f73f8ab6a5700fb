/*
 * Measures work in the table of shots, once with many episodes and once with a single long one.
 * `openShots` creates the drama, fills it with one update and opens the table; both rows then type
 * in the dialogue field of the first shot. The first row goes on until the change is stored, the
 * second looks at the keys alone.
 */
import type { App } from "../window/launch.ts";
import { longestFrame } from "./longestFrame.ts";
import { longestWaitOfKeys } from "./longestWaitOfKeys.ts";
import type { Row } from "./rows.ts";

const DIALOGUE = "textarea[aria-label='镜头 1 的台词']";

async function openShots({ page }: App, episodes: number, shots: number): Promise<void> {
  const size = { episodes, shots };
  await page.evaluate(async ({ episodes, shots }) => {
    const init = { kind: "short_drama", title: `${episodes} 集`, premise: "", target: {} } as const;
    const { id, volumes } = await api.projects.create(init);
    const [season] = volumes;
    const [episode] = season?.chapters ?? [];
    if (!season || !episode) throw new Error("a new drama has no episode");
    const shot = {
      sceneId: "",
      shotSize: "CU",
      cameraMovement: "static",
      mediaType: "image",
    } as const;
    // The episode that `create` made serves as the pattern. Copies and shots get ids of their own,
    // and the texts of a shot begin with episode and place, such as `3-7`, before the filler
    // brings them to a fixed length.
    const chapters = Array.from({ length: episodes }, (_, number) => ({
      ...episode,
      id: `${episode.id}-${number}`,
      shots: Array.from({ length: shots }, (_, order) => ({
        ...shot,
        id: `shot-${number}-${order}`,
        order: order + 1,
        actionSummary: `${number}-${order}`.padEnd(60, "他推开塔门，雨声涌进来"),
        dialogue: "你不该看这个。",
        characterIds: [],
        visualPrompt: `${number}-${order}`.padEnd(150, "rain over the lighthouse "),
        durationSec: 3,
      })),
    }));
    await api.projects.update(id, { volumes: [{ ...season, chapters }] });
    location.hash = `#/scriptWriter/${id}/shots`;
  }, size);
  // Waits for the last shot of the table; the labels count from 1, as `order` does.
  await page.waitForSelector(`textarea[aria-label='镜头 ${shots} 的台词']`);
}

export const LONG_DRAMA_ROWS: Row[] = [
  {
    title: "4800 个镜头的短剧：改一句台词到存好，最长的一帧（目标 50）",
    prepare: (app) => openShots(app, 120, 40),
    measure: (app) =>
      longestFrame(app, async () => {
        const { page } = app;
        await page.click(DIALOGUE);
        await page.keyboard.type("雨");
        // Read before Tab leaves the field: this is the text that the stored drama must come to
        // hold.
        const typed = await page.$eval(DIALOGUE, (field) => (field as HTMLTextAreaElement).value);
        await page.keyboard.press("Tab");
        // Looks every 100 ms and not in each frame: each look fetches the whole drama, which would
        // itself weigh on the frames being measured.
        await page.waitForFunction(
          async (text) => {
            const id = location.hash.split("/")[2] ?? "";
            const [season] = (await api.projects.get(id))?.volumes ?? [];
            return season?.chapters[0]?.shots[0]?.dialogue === text;
          },
          { polling: 100 },
          typed,
        );
      }),
  },
  {
    title: "400 个镜头的一集：在分镜表里打字，最长的一次等待（目标 33）",
    prepare: (app) => openShots(app, 1, 400),
    async measure({ page }) {
      await page.click(DIALOGUE);
      return longestWaitOfKeys(page);
    },
  },
];
