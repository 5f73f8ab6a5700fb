import { existsSync, mkdirSync, writeFileSync } from "node:fs";
import { pathToFileURL } from "node:url";
import { expect, test } from "vitest";
import { pictureFileAddress, workPictureAddress } from "../../shared/pictureAddresses.ts";
import { startTestCore } from "../testing/testCore.ts";
import { readPicture } from "./pictures.ts";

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
  expect(await readPicture(address)).toBeNull();
  await keep(address, "ture", true);
  expect(await readPicture(address)).toEqual({ type: "image/png", body: Buffer.from("a picture") });

  await core.invoke("projects.remove", other.id);
  await expect(keep(workPictureAddress(other.id, NAME), "", true)).rejects.toThrow("作品");
  await expect(keep(workPictureAddress(id, "..%2Fx.png"), "", true)).rejects.toThrow("不是图片");
  expect(existsSync(core.path("projects", `${id}.pictures`))).toBe(true);
  await core.invoke("projects.remove", id);
  expect(existsSync(core.path("projects", `${id}.pictures`))).toBe(false);
});

test("of the files on the computer only pictures are read, and none of another computer", async () => {
  const core = await startTestCore();
  const path = core.path("灯 50%.png");
  mkdirSync(core.path("folder.png"), { recursive: true });
  writeFileSync(path, "a picture");
  writeFileSync(core.path("a.json"), "{}");
  const url = pathToFileURL(path).href;
  const read = async (place: string) => (await readPicture(pictureFileAddress(place)))?.type;
  for (const place of [path, `"${path}"`, url, url.replace("///", "//localhost/")]) {
    expect(await read(place), place).toBe("image/png");
  }
  const others = [core.path("a.json"), core.path("folder.png"), "灯 50%.png", "file:", "\ud83d"];
  const elsewhere = [
    `/${path}`,
    `\\\\server${path}`,
    url.replace("///", "//server/"),
    `file://${url.slice(7).replace("/", "//")}`,
  ];
  for (const place of [...others, ...elsewhere]) expect(await read(place), place).toBeUndefined();
});
