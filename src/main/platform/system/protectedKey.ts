import { execFile } from "node:child_process";
import { existsSync, mkdirSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, join } from "node:path";
import { readJsonFile, setAside, writeFileAtomic } from "../../base/files.ts";
import { powerShell } from "./powerShell.ts";

/** A first start of PowerShell under a virus scanner is slow. */
const PATIENCE_MS = 30_000;
/** What the script ends with for bytes that this user's protection never sealed, or can't open any more. */
const FOREIGN = 3;

const script = (method: "Protect" | "Unprotect") => `$ErrorActionPreference = 'Stop'
trap { exit 2 }
Add-Type -AssemblyName System.Security
$given = [Convert]::FromBase64String($env:INKWREN_GIVEN)
try { $made = [Security.Cryptography.ProtectedData]::${method}($given, $null, 'CurrentUser') }
catch [Security.Cryptography.CryptographicException] { exit ${FOREIGN} }
[Console]::Out.Write([Convert]::ToBase64String($made))`;

/** Seals or opens bytes with the data protection of Windows, which belongs to the user's login. */
function protection(method: "Protect" | "Unprotect", given: Buffer): Promise<Buffer | "foreign"> {
  const { program, args, env } = powerShell(script(method), {
    INKWREN_GIVEN: given.toString("base64"),
  });
  const options = { env: { ...process.env, ...env }, timeout: PATIENCE_MS, windowsHide: true };
  return new Promise((resolve, reject) => {
    const child = execFile(program, args, options, (error, output) => {
      if (error?.code === FOREIGN) resolve("foreign");
      else if (error || !output) reject(new Error("the system's data protection doesn't answer"));
      else resolve(Buffer.from(output, "base64"));
    });
    child.stdin?.end();
  });
}

/** Like the key store it belongs to the user, not to one data folder, and to this machine alone. */
function keyFile(): string {
  const local = process.env.LOCALAPPDATA || join(homedir(), "AppData", "Local");
  return join(local, "Inkwren", "storage-key");
}

/** Null when there is none. Fails when it can't be read now: then no other may take its place. */
export async function readProtectedKey(): Promise<Buffer | null> {
  const file = readJsonFile(keyFile());
  if (file.state === "missing") return null;
  if (file.state === "held") throw new Error("the protected key is held by another program");
  const sealed = file.state === "read" && typeof file.value === "string" ? file.value : "";
  const key = sealed && (await protection("Unprotect", Buffer.from(sealed, "base64")));
  if (key && key !== "foreign") return key;
  setAside(keyFile());
  return null;
}

export const hasProtectedKey = () => existsSync(keyFile());

/** Answers the key once it lies there. */
export async function keepProtectedKey(key: Buffer): Promise<Buffer> {
  const sealed = await protection("Protect", key);
  if (sealed === "foreign") throw new Error("the system's data protection refuses");
  mkdirSync(dirname(keyFile()), { recursive: true });
  writeFileAtomic(keyFile(), JSON.stringify(sealed.toString("base64")));
  return key;
}
