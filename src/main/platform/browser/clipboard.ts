import type { DevtoolsSession } from "./devtools.ts";

/** Through the page, which is the only one of us that the system lets write. */
export async function writeClipboard(page: DevtoolsSession, text: string): Promise<void> {
  // The engine refuses a page without the focus, which another window may have by now.
  await page.send("Emulation.setFocusEmulationEnabled", { enabled: true });
  const { exceptionDetails } = await page.send("Runtime.evaluate", {
    expression: `navigator.clipboard.writeText(${JSON.stringify(text)})`,
    awaitPromise: true,
    userGesture: true,
    silent: true,
  });
  await page.send("Emulation.setFocusEmulationEnabled", { enabled: false });
  if (exceptionDetails) throw new Error("系统没有接受要复制的文字，请手动复制。");
}
