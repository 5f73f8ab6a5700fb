import * as fs from "node:fs";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { newDataRoot } from "../testing/testCore.ts";
import { writeFileAtomic } from "./files.ts";

vi.mock("node:fs", { spy: true });

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test("a text reaches the disk before it takes the old file's place", () => {
  const path = join(newDataRoot(), "a.json");
  fs.writeFileSync(path, "old");
  vi.mocked(fs.fsyncSync).mockImplementationOnce(() => {
    expect(fs.readFileSync(path, "utf8")).toBe("old");
    expect(fs.readFileSync(`${path}.tmp`, "utf8")).toBe("new");
  });
  writeFileAtomic(path, "new");
  expect(fs.fsyncSync).toHaveBeenCalledOnce();
  expect(fs.readFileSync(path, "utf8")).toBe("new");
});

test("a file that another program holds for a moment is tried again on Windows", () => {
  vi.stubGlobal("process", { ...process, platform: "win32" });
  const path = join(newDataRoot(), "a.json");
  const held = Object.assign(new Error("held"), { code: "EBUSY" });
  const rename = vi.mocked(fs.renameSync);
  rename.mockImplementationOnce(() => {
    throw held;
  });
  writeFileAtomic(path, "new");
  expect(fs.readFileSync(path, "utf8")).toBe("new");

  rename.mockImplementation(() => {
    throw held;
  });
  expect(() => writeFileAtomic(path, "newer")).toThrow("held");
  expect(fs.readFileSync(path, "utf8")).toBe("new");
});
