import { spawn } from "node:child_process";

export interface Screen {
  /** For everything that is to appear on it. */
  env: NodeJS.ProcessEnv;
  close(): void;
}

/** On Linux a screen of its own, so that no two windows fight for the focus; elsewhere the user's. */
export async function openScreen(size = "1600x1000"): Promise<Screen> {
  if (process.platform !== "linux") return { env: process.env, close() {} };
  const server = spawn(
    "Xvfb",
    ["-displayfd", "3", "-screen", "0", `${size}x24`, "-nolisten", "tcp", "-noreset"],
    {
      stdio: ["ignore", "ignore", "ignore", "pipe"],
    },
  );
  const close = () => {
    process.off("exit", close);
    server.kill();
  };
  process.once("exit", close);
  const number = await new Promise((resolve, reject) => {
    server.stdio[3]?.once("data", resolve);
    server.once("error", reject);
    server.once("exit", () => reject(new Error("Xvfb did not start")));
  });
  const env: NodeJS.ProcessEnv = {
    ...process.env,
    DISPLAY: `:${String(number).trim()}`,
    // No test touches the key ring of whoever runs it.
    DBUS_SESSION_BUS_ADDRESS: "disabled:",
  };
  delete env.WAYLAND_DISPLAY;
  delete env.XDG_SESSION_TYPE;
  return { env, close };
}
