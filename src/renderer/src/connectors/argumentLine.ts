/** Quotes group only where an argument begins, and only with a partner; nothing is escaped. */
const ARGUMENT = /"([^"]*)"|'([^']*)'|(\S+)/g;

export function parseArgs(line: string): string[] {
  return (
    listInJson(line) ??
    [...line.matchAll(ARGUMENT)].map(([, double, single, plain]) => double ?? single ?? plain ?? "")
  );
}

/** Instructions give the arguments as a list in JSON. Who puts a path of Windows into it doubles no backslash. */
function listInJson(line: string): string[] | undefined {
  const list = line.replace(/^\s*"args"\s*:|,\s*$/g, "");
  // Before a quote it belongs to that, or ends "D:\".
  for (const backslashes of [/\\(?!")\\?/g, /\\\\?/g]) {
    try {
      const args: unknown[] = JSON.parse(`[${list.replace(backslashes, "\\\\")}]`).flat();
      const isList = args.length > 1 || list.trim().startsWith("[");
      return isList && args.every((arg) => typeof arg === "string") ? args : undefined;
    } catch {
      // Read the other way, or as a plain line.
    }
  }
}

/** The arguments as `parseArgs` reads them back. One that holds both kinds of quotes can't be. */
export function writeArgs(args: readonly string[]): string {
  return args
    .map((arg) => {
      if (arg !== "" && !/\s|^["']/.test(arg)) return arg;
      const quote = arg.includes('"') ? "'" : '"';
      return quote + arg + quote;
    })
    .join(" ");
}
