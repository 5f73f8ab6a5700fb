import { launchApp } from "../window/launch.ts";
import { compareStages } from "./canvasStage.ts";
import { ROWS } from "./rows.ts";
import { bareBrowser, startOfApp } from "./start.ts";

const ROUNDS = 7;

const median = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1] ?? 0;
const inMs = (value: number) => `${value.toFixed(value < 10 ? 1 : 0)} 毫秒`;

const app = await launchApp();
const bare = await bareBrowser();
const table: { value: string; title: string }[] = [];
const add = (title: string, value: string) => table.push({ value, title });
try {
  await bare.start();
  const starts: { app: number[]; bare: number[] } = { app: [], bare: [] };
  for (let round = 0; round < ROUNDS; round += 1) {
    starts.app.push(await startOfApp(app));
    starts.bare.push(await bare.start());
  }
  const [own, reference] = [median(starts.app), median(starts.bare)];
  add("启动到第一次显示页面", inMs(own));
  add("　同一浏览器的空窗口", inMs(reference));
  add("　两者之比（目标不超过 1.5）", (own / reference).toFixed(2));

  for (const { title, prepare, measure, once } of ROWS) {
    await prepare?.(app);
    const values: number[] = [];
    for (let round = 0; round < (once ? 1 : ROUNDS); round += 1) values.push(await measure(app));
    add(title, inMs(median(values)));
  }
  for (const size of [1000, 5000]) {
    for (const [title, value] of await compareStages(app, size)) add(title, value);
  }
} finally {
  await app.close();
  await bare.remove();
}
for (const { value, title } of table) console.log(`${value.padStart(10)}  ${title}`);
