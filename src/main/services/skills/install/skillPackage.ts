import { isUtf8 } from "node:buffer";
import { mkdir, writeFile } from "node:fs/promises";
import { dirname } from "node:path";
import { crc32 } from "node:zlib";
import type { Entry, ZipFile } from "yauzl";

export const TOO_SMALL = "下载内容异常（文件过小）";
const TOO_LARGE = "解压失败：安装包的内容太多";
const DAMAGED = "解压失败：安装包已损坏，或不是可用的 zip 文件";
const UNSAFE_PATH = "安装包包含非法路径（路径穿越），已拒绝安装";

const SMALLEST_PACKAGE = 100;
/** A small package can hold more than any disk. */
const MOST_FILES = 10_000;
const MOST_BYTES = 512 * 2 ** 20;
const FILE_TYPE = 0o170000;
const LINK = 0o120000;
const EXECUTABLE = 0o111;

/** A file of a package, or a folder: its name then ends in "/". */
export interface PackedFile {
  /** With "/" between its folders. */
  name: string;
  saveAs(path: string): Promise<void>;
}

/** What a zip package holds. One that would write outside its folder is refused whole. */
export async function readPackage(bytes: Buffer): Promise<PackedFile[]> {
  if (bytes.length < SMALLEST_PACKAGE) throw new Error(TOO_SMALL);
  const { default: yauzl } = await import("yauzl");
  const options = { lazyEntries: true, decodeStrings: false, autoClose: false };
  const zip = await yauzl.fromBufferPromise(bytes, options).catch(refuseDamaged);
  const files: PackedFile[] = [];
  let size = 0;
  for await (const entry of readable(() => zip.eachEntry())) {
    const name = nameOf(entry);
    const isLink = (modeOf(entry) & FILE_TYPE) === LINK;
    if (isLink || yauzl.validateFileName(name) !== null) throw new Error(UNSAFE_PATH);
    files.push({ name, saveAs: (path) => save(zip, entry, path, name.endsWith("/")) });
    // No file may unpack to more than the archive says here.
    size += entry.uncompressedSize;
    if (files.length > MOST_FILES || size > MOST_BYTES) throw new Error(TOO_LARGE);
  }
  return files;
}

/** Archives made on Windows have none. */
function modeOf({ externalFileAttributes }: Entry): number {
  return externalFileAttributes >>> 16;
}

/** Chinese Windows writes names in an encoding of its own and doesn't say so. */
function nameOf({ fileNameRaw }: Entry): string {
  const encoding = isUtf8(fileNameRaw) ? "utf-8" : "gb18030";
  return new TextDecoder(encoding).decode(fileNameRaw).replaceAll("\\", "/");
}

async function save(zip: ZipFile, entry: Entry, path: string, isFolder: boolean): Promise<void> {
  await mkdir(isFolder ? path : dirname(path), { recursive: true });
  if (isFolder) return;
  const mode = 0o666 | (modeOf(entry) & EXECUTABLE);
  await writeFile(path, contentOf(zip, entry), { mode });
}

async function* contentOf(zip: ZipFile, entry: Entry): AsyncGenerator<Buffer> {
  let checksum = 0;
  for await (const piece of readable<Buffer>(() => zip.openReadStreamPromise(entry))) {
    checksum = crc32(piece, checksum);
    yield piece;
  }
  if (checksum !== entry.crc32) refuseDamaged();
}

/** What the archive gives. Its own errors are for programmers. */
async function* readable<T>(
  open: () => AsyncIterable<T> | Promise<AsyncIterable<T>>,
): AsyncGenerator<T> {
  try {
    yield* await open();
  } catch {
    refuseDamaged();
  }
}

function refuseDamaged(): never {
  throw new Error(DAMAGED);
}
