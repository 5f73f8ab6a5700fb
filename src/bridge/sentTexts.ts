// A long novel takes a large part of a second on its way to the page, and every save answers with
// the whole project. So a long text travels once; afterwards its number stands for it.

/** Before a text's number: "\u0001<number>" names a sent text, "\u0001<number>=<text>" sends one. */
const MARK = "\u0001";
const LONG = 200;
/** Enough for several long novels; beyond it both sides begin anew. */
const KEPT_AT_MOST = 16_000_000;

/** The core's side: JSON in which texts that the page has already are only named. */
export function textSender(): (message: unknown) => string {
  let numbers = new Map<string, number>();
  let kept = 0;

  function mark(_key: string, value: unknown): unknown {
    if (typeof value !== "string") return value;
    if (value.length < LONG && !value.startsWith(MARK)) return value;
    const known = numbers.get(value);
    if (known !== undefined) return MARK + known;
    if (kept > KEPT_AT_MOST) {
      numbers = new Map();
      kept = 0;
    }
    const number = numbers.size;
    numbers.set(value, number);
    kept += value.length;
    return `${MARK}${number}=${value}`;
  }

  return (message) => JSON.stringify(message, mark);
}

/** The page's side. Messages have to come in the order in which they were made. */
export function textReceiver(): (json: string) => unknown {
  const texts: string[] = [];

  function unmark(_key: string, value: unknown): unknown {
    if (typeof value !== "string" || !value.startsWith(MARK)) return value;
    const end = value.indexOf("=");
    if (end < 0) return texts[Number(value.slice(1))];
    const text = value.slice(end + 1);
    texts[Number(value.slice(1, end))] = text;
    return text;
  }

  return (json) => JSON.parse(json, unmark);
}
