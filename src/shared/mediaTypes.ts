/** What the window draws and plays, by the end of a file's name. */
const TYPES: Record<string, string> = {
  png: "image/png",
  apng: "image/apng",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  jpe: "image/jpeg",
  jfif: "image/jpeg",
  pjpeg: "image/jpeg",
  pjp: "image/jpeg",
  gif: "image/gif",
  webp: "image/webp",
  avif: "image/avif",
  bmp: "image/bmp",
  svg: "image/svg+xml",
  ico: "image/x-icon",
  mp4: "video/mp4",
  m4v: "video/mp4",
  mov: "video/quicktime",
  webm: "video/webm",
  mkv: "video/x-matroska",
  ogv: "video/ogg",
  mp3: "audio/mpeg",
  m4a: "audio/mp4",
  aac: "audio/aac",
  wav: "audio/wav",
  flac: "audio/flac",
  ogg: "audio/ogg",
  oga: "audio/ogg",
  opus: "audio/ogg",
};

export function mediaTypeOf(fileName: string): string | undefined {
  const [, end = ""] = /\.([a-z\d]+)$/.exec(fileName.toLowerCase()) ?? [];
  return Object.hasOwn(TYPES, end) ? TYPES[end] : undefined;
}

/** Some systems know no type for them. */
const FROM_SCANNERS_AND_PHONES = /\.(tiff?|hei[cf])$/i;

/** Why a picture that was chosen can't be used; nothing for one that the window draws, or no picture. */
export function pictureRefusal({ name, type }: Pick<File, "name" | "type">): string | undefined {
  const isPicture = /^image\//i.test(type) || FROM_SCANNERS_AND_PHONES.test(name);
  const isDrawn = mediaTypeOf(name)?.startsWith("image/");
  return isPicture && !isDrawn ? `「${name}」无法显示，请另存为 JPG 或 PNG` : undefined;
}
