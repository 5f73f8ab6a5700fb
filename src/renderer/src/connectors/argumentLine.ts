/** Quotes group only where an argument begins, and only with a partner; nothing is escaped. */
const ARGUMENT = /"([^"]*)"|'([^']*)'|(\S+)/g;

export function parseArgs(line: string): string[] {
  return [...line.matchAll(ARGUMENT)].map(
    ([, double, single, plain]) => double ?? single ?? plain ?? "",
  );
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
