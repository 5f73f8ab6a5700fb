import { bareBrowser, startOfApp } from "/work/main/tests/bench/start.ts";
import { setup } from "/work/main/tests/window/display.ts";
import { launchApp } from "/work/main/tests/window/launch.ts";

const late = <T>(what: string, p: Promise<T>) =>
  Promise.race([
    p,
    new Promise<never>((_, r) => setTimeout(() => r(new Error("LATE " + what)), 15000)),
  ]);
async function main() {
  const off = await setup();
  const app = await launchApp();
  const bare = bareBrowser();
  try {
    for (let i = 0; i < 40; i++) {
      const a = await late("app", startOfApp(app)).catch(async (e) => {
        console.log(i, e.message, app.output());
        console.log(
          await late(
            "state",
            app.page.evaluate(() => [
              document.visibilityState,
              document.readyState,
              location.href,
              performance.getEntriesByType("paint").map((e) => e.name + e.startTime),
              performance.now(),
            ]),
          ).catch((e) => e.message),
        );
        await app.screenshot("late").catch(() => {});
        return -1;
      });
      const b = await late("bare", bare.start()).catch((e) => {
        console.log(i, e.message);
        return -1;
      });
      process.stdout.write(`${a.toFixed(0)}/${b.toFixed(0)} `);
    }
  } finally {
    await app.close();
    bare.remove();
    off?.();
    process.exit();
  }
}
main();
