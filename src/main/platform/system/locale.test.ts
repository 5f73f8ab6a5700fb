import { expect, test } from "vitest";
import { ensureUtf8Locale } from "./locale.ts";

test.runIf(process.platform === "linux")("a locale that isn't installed gives way to one", () => {
  const { PATH } = process.env;
  const missing: NodeJS.ProcessEnv = { PATH, LANG: "xx_XX.UTF-8" };
  ensureUtf8Locale(missing);
  expect(missing.LC_ALL).toBe("C.UTF-8");
  const installed = { PATH, LANG: "C.UTF-8" };
  ensureUtf8Locale(installed);
  expect(installed).toEqual({ PATH, LANG: "C.UTF-8" });
});
