import { isUtf8 } from "node:buffer";
import { mkdir, open } from "node:fs/promises";
import { dirname } from "node:path";
import { crc32 } from "node:zlib";
import yauzl, { type Entry, type ZipFile } from "yauzl";

export const TOO_SMALL = "下载内容异常（文件过小）";
const TOO_LARGE = "解压失败：安装包的内容太大";
const DAMAGED = "解压失败：安装包已损坏，或不是 zip 文件";
const UNSAFE_PATH = "安装包包含非法路径（路径穿越），已拒绝安装";

const SMALLEST_PACKAGE = 100;
/** A small package can hold more than any disk. */
const UNPACKING_LIMIT_MS = 120_000;
const FILE_TYPE = 0o170000;
const LINK = 0o120000;

export interface PackedFile {
  /** With "/" between its folders. */
  name: string;
  saveAs(path: string): Promise<void>;
}

/** The files of a zip package. One that would write outside its folder is refused whole. */
export async function readPackage(bytes: Buffer): Promise<PackedFile[]> {
  if (bytes.length < SMALLEST_PACKAGE) throw new Error(TOO_SMALL);
  let zip: ZipFile;
  const entries: Entry[] = [];
  try {
    const options = { lazyEntries: true, decodeStrings: false, autoClose: false };
    zip = await yauzl.fromBufferPromise(bytes, options);
    for await (const entry of zip.eachEntry()) entries.push(entry);
  } catch {
    throw new Error(DAMAGED);
  }
  const files = entries.map((entry) => ({ entry, name: nameOf(entry) }));
  if (files.some(({ entry, name }) => isLink(entry) || yauzl.validateFileName(name) !== null)) {
    throw new Error(UNSAFE_PATH);
  }
  const giveUpAt = Date.now() + UNPACKING_LIMIT_MS;
  return files
    .filter(({ name }) => !name.endsWith("/"))
    .map(({ entry, name }) => ({ name, saveAs: (path) => save(zip, entry, path, giveUpAt) }));
}

function isLink({ externalFileAttributes }: Entry): boolean {
  return ((externalFileAttributes >>> 16) & FILE_TYPE) === LINK;
}

/** Chinese Windows writes names in an encoding of its own and doesn't say so. */
function nameOf({ fileNameRaw }: Entry): string {
  const encoding = isUtf8(fileNameRaw) ? "utf-8" : "gb18030";
  return new TextDecoder(encoding).decode(fileNameRaw).replaceAll("\\", "/");
}

async function save(zip: ZipFile, entry: Entry, path: string, giveUpAt: number): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  const file = await open(path, "w");
  try {
    let checksum = 0;
    for await (const piece of await zip.openReadStreamPromise(entry)) {
      if (Date.now() > giveUpAt) throw new Error(TOO_LARGE);
      checksum = crc32(piece, checksum);
      await file.write(piece);
    }
    if (checksum !== entry.crc32) throw new Error(DAMAGED);
  } finally {
    await file.close();
  }
}
