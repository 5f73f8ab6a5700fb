import { withTables } from "../../../../shared/replyTables.ts";
import { toldIn } from "../../../../shared/saysNothing.ts";
import { fieldReader, replyLines } from "../../product/replyLines.ts";
import { readShots } from "../../product/shotBlocks.ts";

export interface SellingShot {
  /** As the model numbered it: numbers may repeat. */
  index: number;
  time: string;
  visual: string;
  voiceover: string;
  subtitle: string;
  productLock: string;
  point: string;
  raw: string;
}

type ShotField = Exclude<keyof SellingShot, "index" | "raw">;

const SELLING_SHOT_ALIASES: Record<ShotField, readonly string[]> = {
  time: ["时长", "时间", "time"],
  visual: ["画面", "镜头画面", "视觉", "visual"],
  voiceover: ["口播", "台词", "voiceover", "voice"],
  subtitle: ["字幕", "subtitle"],
  productLock: ["商品锁定说明", "商品锁定", "锁定说明", "商品说明", "product"],
  point: ["卖点", "point"],
};

const reader = fieldReader(SELLING_SHOT_ALIASES, { anyCase: true, endsAt: /^#{1,6}\s/ });

/** The rows of the reply's tables; without a usable one, its blocks under shot headings. */
export function parseSellingStoryboard(reply = ""): SellingShot[] {
  const lines = replyLines(reply);
  const rows = tableShots(lines);
  return (rows.length > 0 ? rows : blockShots(lines)).map((shot) => ({
    ...shot,
    subtitle: shot.subtitle.replace(/^[（(]?同口播[）)]?(?=；|$)/, () => shot.voiceover),
  }));
}

const blockShots = (lines: readonly string[]): SellingShot[] =>
  readShots(lines, reader)
    .filter((shot) => shot.visual || shot.voiceover || shot.subtitle || shot.productLock)
    .map((shot, place) => ({ index: place + 1, ...shot }));

function tableShots(lines: readonly string[]): SellingShot[] {
  const shots: SellingShot[] = [];
  for (const row of withTables(lines)) {
    if (typeof row === "string") continue;
    const columns = row.columns.map(columnOf);
    if (columns.filter(Boolean).length < 3) continue;
    const cells = row.cells.map((cell) => cell.replaceAll("\n", " "));
    const shot: SellingShot = {
      index: shots.length + 1,
      time: "",
      visual: "",
      voiceover: "",
      subtitle: "",
      productLock: "",
      point: "",
      raw: cells.join(" | "),
    };
    columns.forEach((field, column) => {
      const cell = cells[column] ?? "";
      if (field === "index") shot.index = Number(cell.replace(/\D/g, "")) || shot.index;
      else if (field) shot[field] = [shot[field], cell].filter(Boolean).join("；");
    });
    // "| 合计 | 30s | — |" is no shot.
    if (toldIn(shot.visual) || toldIn(shot.voiceover) || toldIn(shot.subtitle)) shots.push(shot);
  }
  return shots;
}

const FIELDS = Object.keys(SELLING_SHOT_ALIASES) as ShotField[];

/** The number's words come last: "镜头画面" is a picture. */
function columnOf(name: string): ShotField | "index" | undefined {
  const plain = name.replace(/\s/g, "").toLowerCase();
  const field = FIELDS.find((each) =>
    SELLING_SHOT_ALIASES[each].some((word) => plain.includes(word)),
  );
  return field ?? (/镜[号头]|序号|shot|no/.test(plain) ? "index" : undefined);
}
