export interface Command {
  program: string;
  args: string[];
  env?: Record<string, string>;
}

/** Runs a script of ours on Windows. What it works with is in the environment, never in its code. */
export function powerShell(script: string, env: Record<string, string>): Command {
  const windows = process.env.SystemRoot ?? "C:\\Windows";
  return {
    program: `${windows}\\System32\\WindowsPowerShell\\v1.0\\powershell.exe`,
    args: [
      "-NoProfile",
      "-Sta",
      "-EncodedCommand",
      Buffer.from(script, "utf16le").toString("base64"),
    ],
    env,
  };
}
