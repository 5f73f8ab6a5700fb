import { crc32 } from "node:zlib";

export interface ZipEntry {
  /** As the archive is to name it: "folder/SKILL.md". Bytes stand for an encoding of their own. */
  name: string | Buffer;
  text: string;
  /** The kind and the rights that Unix gives a file. */
  mode?: number;
}

const UTF8_NAMES = 0x800;
const VERSION = 20;
/** Only Unix knows modes; archives made on Windows may name their folders with backslashes. */
const MADE_ON_UNIX = 0x314;

/** A zip archive with its files as they are, uncompressed. */
export function zipOf(entries: readonly ZipEntry[]): Buffer {
  const files: Buffer[] = [];
  const directory: Buffer[] = [];
  let offset = 0;
  for (const { name, text, mode = 0 } of entries) {
    const nameBytes = Buffer.from(name);
    const data = Buffer.from(text);
    const common = [
      ...[short(VERSION), short(UTF8_NAMES), short(0), long(0), long(crc32(data))],
      ...[long(data.length), long(data.length), short(nameBytes.length), short(0)],
    ];
    const file = Buffer.concat([long(0x04034b50), ...common, nameBytes, data]);
    files.push(file);
    directory.push(
      ...[
        long(0x02014b50),
        short(mode ? MADE_ON_UNIX : VERSION),
        ...common,
        short(0),
        short(0),
        short(0),
      ],
      ...[long(mode * 0x10000), long(offset), nameBytes],
    );
    offset += file.length;
  }
  const listing = Buffer.concat(directory);
  const count = short(entries.length);
  const end = [long(0x06054b50), short(0), short(0), count, count, long(listing.length)];
  return Buffer.concat([...files, listing, ...end, long(offset), short(0)]);
}

function short(value: number): Buffer {
  const bytes = Buffer.alloc(2);
  bytes.writeUInt16LE(value);
  return bytes;
}

function long(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32LE(value);
  return bytes;
}
