import { spawn } from "node:child_process";
import { build } from "../../scripts/setup.mjs";

/** Brings the build up to date and, on Linux, gives the windows a screen of their own. */
export async function setup(): Promise<(() => void) | undefined> {
  build();
  if (process.platform !== "linux") return;
  const size = "1600x1000x24";
  const screen = spawn("Xvfb", ["-displayfd", "3", "-screen", "0", size, "-nolisten", "tcp"], {
    stdio: ["ignore", "ignore", "ignore", "pipe"],
  });
  const number = await new Promise((resolve, reject) => {
    screen.stdio[3]?.once("data", resolve);
    screen.once("error", reject);
    screen.once("exit", () => reject(new Error("Xvfb did not start")));
  });
  process.env.DISPLAY = `:${String(number).trim()}`;
  delete process.env.WAYLAND_DISPLAY;
  delete process.env.XDG_SESSION_TYPE;
  // No test touches the key ring of whoever runs it.
  process.env.DBUS_SESSION_BUS_ADDRESS = "disabled:";
  return () => screen.kill();
}
