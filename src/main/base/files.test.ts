import * as fs from "node:fs";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { newDataRoot } from "../testing/testCore.ts";
import { fileVersion, temporaryFor, writeFileAtomic, writePiecesAtomic } from "./files.ts";

vi.mock("node:fs", { spy: true });

afterEach(() => {
  vi.resetAllMocks();
  vi.unstubAllGlobals();
});

test("a text reaches the disk before it takes the old file's place", () => {
  const path = join(newDataRoot(), "a.json");
  fs.writeFileSync(path, "old");
  vi.mocked(fs.fsyncSync).mockImplementationOnce(() => {
    expect(fs.readFileSync(path, "utf8")).toBe("old");
    expect(fs.readFileSync(temporaryFor(path), "utf8")).toBe("new");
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
  expect(fs.existsSync(temporaryFor(path))).toBe(false);
});

test("a text in pieces does the same, and leaves nothing behind when it fails", async () => {
  vi.stubGlobal("process", { ...process, platform: "win32" });
  const path = join(newDataRoot(), "a.json");
  const write = (...pieces: string[]) =>
    writePiecesAtomic(
      path,
      pieces.map((text) => Buffer.from(text)),
    );
  const refuse = (code: string) => () => {
    throw Object.assign(new Error(code), { code, syscall: "rename" });
  };
  const rename = vi.mocked(fs.renameSync).mockImplementationOnce(refuse("EBUSY"));
  await write("ne", "w");
  expect(fs.readFileSync(path, "utf8")).toBe("new");

  rename.mockImplementation(refuse("EPERM"));
  await expect(write("newer")).rejects.toThrow("正被另一个程序占用");

  rename.mockImplementationOnce(refuse("ENOSPC"));
  await expect(write("newer")).rejects.toThrow("磁盘已满");
  expect(fs.readFileSync(path, "utf8")).toBe("new");
  expect(fs.existsSync(temporaryFor(path))).toBe(false);
});

test("a file that takes the new one's place is neither mistaken for it nor fought over for ever", () => {
  const path = join(newDataRoot(), "a.json");
  expect(writeFileAtomic(path, "new")).toBe(fileVersion(path));
  vi.mocked(fs.renameSync).mockImplementationOnce((from) => {
    fs.rmSync(from);
    fs.writeFileSync(path, "another's");
  });
  expect(writeFileAtomic(path, "newer")).not.toBe(fileVersion(path));

  const writeLate = () => {
    for (let times = 0; times < 100; times += 1) writeFileAtomic(path, "late", () => false);
  };
  expect(writeLate).toThrow("正被另一个程序占用");
  expect(fs.readFileSync(path, "utf8")).toBe("another's");
});
