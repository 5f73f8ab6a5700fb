import { answerWith, hasDesktopBridge } from "./bridge.ts";

// A file of its own, which only the start imports: with this import among what pages share, the boot
// page would have to wait for all of that.

/** A page that was opened outside the application gets a demo in the core's place. */
export async function connect(): Promise<void> {
  if (hasDesktopBridge) return;
  const { createMockApi, pictureAt } = await import("../demo/createMockApi.ts");
  answerWith(createMockApi(), pictureAt);
}
