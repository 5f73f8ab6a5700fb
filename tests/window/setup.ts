/** Before the first window opens: tests run what the sources say now. */
export async function setup(): Promise<void> {
  await import("../builtProgram.ts");
}
