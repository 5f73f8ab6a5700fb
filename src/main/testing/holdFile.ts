import * as fs from "node:fs";
import * as fsPromises from "node:fs/promises";
import { vi } from "vitest";

const { readFileSync } = await vi.importActual<typeof fs>("node:fs");
const { rm } = await vi.importActual<typeof fsPromises>("node:fs/promises");

/**
 * Another program keeps the file to itself, until the function returned is called. For tests that mock
 * both modules with `{ spy: true }`.
 */
export function holdFile(held: string): () => void {
  const refuse = (path: unknown) => {
    if (path === held) throw Object.assign(new Error("held"), { code: "EBUSY" });
  };
  const reading = vi.mocked(fs.readFileSync).mockImplementation((path, options) => {
    refuse(path);
    return readFileSync(path, options);
  });
  const removing = vi.mocked(fsPromises.rm).mockImplementation(async (path, options) => {
    refuse(path);
    return rm(path, options);
  });
  return () => {
    reading.mockReset();
    removing.mockReset();
  };
}
