/*
 * Checks how pictures and films are stored, read by address and removed. Each test starts a core
 * of its own. The first two send pictures and removals through the core's operations, the others
 * put files on the disk themselves, and all then read through `readPicture`. Refusals while
 * reading show as null, those while keeping as a rejected call.
 */
import { existsSync, mkdirSync, truncateSync, writeFileSync } from "node:fs";
import { pathToFileURL } from "node:url";
import { expect, test } from "vitest";
import { pictureFileAddress, workPictureAddress } from "../../shared/pictureAddresses.ts";
import { startTestCore } from "../testing/testCore.ts";
import { readPicture } from "./pictures.ts";

/**
 * 32 hex digits and a type, the least that the name pattern in `pictures.ts` accepts.
 */
const NAME = `${"a".repeat(32)}.png`;

test("a work's picture comes in parts, and lies beside the work until that is removed", async () => {
  const core = await startTestCore();
  const create = () =>
    core.invoke("projects.create", { kind: "novel", title: "", premise: "", target: {} });
  const [{ id }, other] = [await create(), await create()];
  const address = workPictureAddress(id, NAME);
  const keep = (to: string, text: string, isLast: boolean) =>
    core.invoke("projects.keepPicture", to, Buffer.from(text).toString("base64"), isLast);
  await keep(address, "a pic", false);
  // Until the last part comes, the parts are held in memory only, so there is no file to read.
  expect(await readPicture(address)).toBeNull();
  await keep(address, "ture", true);
  expect(await readPicture(address)).toEqual({ type: "image/png", body: Buffer.from("a picture") });

  await core.invoke("projects.remove", other.id);
  // A part that comes after the removal is refused, or it would leave a picture that no work takes
  // along.
  await expect(keep(workPictureAddress(other.id, NAME), "", true)).rejects.toThrow("作品");
  await expect(keep(workPictureAddress(id, "..%2Fx.png"), "", true)).rejects.toThrow("不是图片");
  expect(existsSync(core.path("projects", `${id}.pictures`))).toBe(true);
  await core.invoke("projects.remove", id);
  expect(existsSync(core.path("projects", `${id}.pictures`))).toBe(false);
});

test("a picture that another work shows stays when its own work is removed", async () => {
  const core = await startTestCore();
  const create = (premise: string) =>
    core.invoke("projects.create", { kind: "novel", title: "", premise, target: {} });
  const { id } = await create("");
  const address = workPictureAddress(id, NAME);
  await core.invoke("projects.keepPicture", address, "", true);
  // The address in this premise is all that ties the second work to the picture.
  await create(`见 ${address}`);
  await core.invoke("projects.remove", id);
  expect(await readPicture(address)).not.toBeNull();
});

test("of the files on the computer only pictures are read, and none of another computer", async () => {
  const core = await startTestCore();
  const path = core.path("灯 50%.png");
  // A folder with a picture's extension passes the check by name and is turned away only by
  // `isFile`.
  mkdirSync(core.path("folder.png"), { recursive: true });
  writeFileSync(path, "a picture");
  writeFileSync(core.path("a.json"), "{}");
  const url = pathToFileURL(path).href;
  const read = async (place: string) => (await readPicture(pictureFileAddress(place)))?.type;
  // The quoted path and the localhost address lead to the same local file as the plain ones.
  for (const place of [path, `"${path}"`, url, url.replace("///", "//localhost/")]) {
    expect(await read(place), place).toBe("image/png");
  }
  const others = [core.path("a.json"), core.path("folder.png"), "灯 50%.png", "file:", "\ud83d"];
  // Each of these names a server or comes down to a path with two leading slashes, which
  // `localPath` refuses.
  const elsewhere = [
    `/${path}`,
    `\\\\server${path}`,
    url.replace("///", "//server/"),
    `file://${url.slice(7).replace("/", "//")}`,
  ];
  for (const place of [...others, ...elsewhere]) expect(await read(place), place).toBeUndefined();
});

test("a film comes in the parts that are asked for, however large it is", async () => {
  const core = await startTestCore();
  const path = core.path("海.mp4");
  writeFileSync(path, "a film");
  // Lengthens the file to 200 MiB, above the 100 MiB up to which a file is sent whole, so reading
  // without a range gives null.
  truncateSync(path, 200 * 2 ** 20);
  const address = pictureFileAddress(path);
  expect(await readPicture(address)).toBeNull();
  const film = async (range: string) => {
    const { type, body, part } = (await readPicture(address, range)) ?? {};
    return [type, body?.length, part?.start];
  };
  // An open range ends after 1 MiB at most.
  expect(await film("bytes=0-")).toEqual(["video/mp4", 2 ** 20, 0]);
  // The last byte counts too: 2 to 5 are four bytes.
  expect(await film("bytes=2-5")).toEqual(["video/mp4", 4, 2]);
  // Starting three bytes before the end, the part stops at the file's size.
  expect(await film(`bytes=${200 * 2 ** 20 - 3}-`)).toEqual(["video/mp4", 3, 200 * 2 ** 20 - 3]);
});
