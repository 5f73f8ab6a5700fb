import { withoutInlineMarks } from "./text.ts";

/** A row of a table in a model's reply. */
export interface TableRow {
  /** As it was written; the row of names has the rule below it. */
  lines: readonly string[];
  /** The names of the table's columns; none for the row that holds them. */
  columns: readonly string[];
  /** Without marks; "<br>" is a line break. */
  cells: readonly string[];
}

/** "|---|:-:|" */
const isRule = (line = "") => /^\s*\|[\s|:-]*-[\s|:-]*$/.test(line);

/** The lines of a reply, the rows of its tables read. A table that other lines interrupt goes on below them. */
export function withTables(lines: readonly string[]): (string | TableRow)[] {
  let columns: readonly string[] = [];
  let above: readonly string[] = [];
  return lines.flatMap((line, place): (string | TableRow)[] => {
    if (isRule(line)) return [];
    // A reply that was cut off ends in the middle of a row.
    if (!/^\s*\|\s*\S/.test(line)) return [line];
    const written = cellsOf(line);
    if (!columns.length || isRule(lines[place + 1]) || written.join() === columns.join()) {
      columns = written;
      above = [];
      const below = lines[place + 1] ?? "";
      return [{ lines: isRule(below) ? [line, below] : [line], columns: [], cells: written }];
    }
    const cells = written.map((cell, at) => withAbove(cell, above[at]));
    above = cells;
    return [{ lines: [line], columns, cells }];
  });
}

/** "同上，近景" with the words above in its place: what becomes of it is made without them. */
export const withAbove = (text: string, above?: string) =>
  text.replace(/^同上(?=[，,；;。（(\n]|$)/, (same) => above || same);

const cellsOf = (line: string) =>
  line
    .trim()
    .replace(/^\||(?<!\\)\|$/g, "")
    .split(/(?<!\\)\|/)
    .map((cell) =>
      withoutInlineMarks(cell)
        .replaceAll("\\|", "|")
        .split(/<br ?\/?>/i)
        .map((part) => part.trim())
        .join("\n")
        .trim(),
    );

/** "| 身份 | 渔夫 |" as "身份：渔夫"; several lines stand below their label. */
export function rowAsLines([name = "", ...told]: readonly string[]): string[] {
  const value = told.join("｜");
  return value.includes("\n") ? [`${name}：`, ...value.split("\n")] : [`${name}：${value}`];
}

type HeadingOf = (number: string, name: string) => string;
type IsLabel = (name: string) => boolean;

/** Tables of two columns as labels, and with `headingOf` each row of a larger one as a part with its heading. */
export function withTablesAsLines(
  lines: readonly string[],
  isLabel: IsLabel,
  headingOf?: HeadingOf,
): string[] {
  return withTables(lines).flatMap((row) => {
    if (typeof row === "string") return [row];
    const { columns, cells } = row;
    // "| 项目 | 内容 |" names nothing.
    if (cells.length < 3) return columns.length || isLabel(cells[0] ?? "") ? rowAsLines(cells) : [];
    const tellsPart = headingOf && columns.filter(isLabel).length > 1;
    return tellsPart ? partOf(row, isLabel, headingOf) : [...row.lines];
  });
}

/** The first column and those of names, unless they are labels, have the part's number, else 0, and its name. */
function partOf({ columns, cells }: TableRow, isLabel: IsLabel, headingOf: HeadingOf): string[] {
  const told = cells.map((cell, at) => ({ column: columns[at] ?? "", cell, at }));
  const labels = told.filter(({ column }) => isLabel(column));
  const others = told.filter((each) => !labels.includes(each));
  const names = others.filter(({ column, at }) => at === 0 || /标题|名/.test(column));
  const number = names.find(({ cell }) => /^\D?\d+$/.test(cell));
  const name = names.filter((each) => each.cell && each !== number).map(({ cell }) => cell);
  // What has no label of its own doesn't go on with another's.
  const rest = [...others.filter((each) => !names.includes(each)), ...labels];
  return [
    "",
    headingOf(number?.cell.replace(/\D/, "") ?? "0", name.join(" · ")),
    ...rest.flatMap(({ column, cell }) => rowAsLines([column, cell])),
    "",
  ];
}
