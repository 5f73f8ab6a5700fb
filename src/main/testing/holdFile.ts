import * as fs from "node:fs";
import * as fsPromises from "node:fs/promises";
import { vi } from "vitest";

const really = await vi.importActual<typeof fs>("node:fs");
const reallyAsync = await vi.importActual<typeof fsPromises>("node:fs/promises");

/**
 * Another program keeps the file to itself for so long, or until the function returned is called. For
 * tests that mock both modules with `{ spy: true }`.
 */
export function holdFile(held: string, ms = Number.POSITIVE_INFINITY): () => void {
  const freeAt = performance.now() + ms;
  const refuse = (...paths: unknown[]) => {
    if (!paths.includes(held) || performance.now() >= freeAt) return;
    throw Object.assign(new Error("held"), { code: "EBUSY" });
  };
  const mocks = [
    vi.mocked(fs.readFileSync).mockImplementation((path, options) => {
      refuse(path);
      return really.readFileSync(path, options);
    }),
    vi.mocked(fs.renameSync).mockImplementation((from, to) => {
      refuse(from, to);
      really.renameSync(from, to);
    }),
    vi.mocked(fs.unlinkSync).mockImplementation((path) => {
      refuse(path);
      really.unlinkSync(path);
    }),
    vi.mocked(fsPromises.readFile).mockImplementation(async (path, options) => {
      refuse(path);
      return reallyAsync.readFile(path, options);
    }),
    vi.mocked(fsPromises.rename).mockImplementation(async (from, to) => {
      refuse(from, to);
      await reallyAsync.rename(from, to);
    }),
    vi.mocked(fsPromises.rm).mockImplementation(async (path, options) => {
      refuse(path);
      await reallyAsync.rm(path, options);
    }),
  ];
  return () => {
    for (const mock of mocks) mock.mockReset();
  };
}
