/**
 * Names for the parts of a text that is written in at any place, asked anew for each of its states:
 * what stands before and after a change keeps its names, however many parts the change makes.
 */
export function partKeys(): (parts: readonly string[]) => readonly number[] {
  let before: readonly string[] = [];
  let keys: readonly number[] = [];
  let nextKey = 0;
  return (parts) => {
    const shorter = Math.min(before.length, parts.length);
    let start = 0;
    while (start < shorter && before[start] === parts[start]) start += 1;
    let end = 0;
    while (end < shorter - start && before.at(-1 - end) === parts.at(-1 - end)) end += 1;
    const changed = keys.slice(start, keys.length - end);
    keys = [
      ...keys.slice(0, start),
      ...parts.slice(start, parts.length - end).map((_, place) => changed[place] ?? nextKey++),
      ...keys.slice(keys.length - end),
    ];
    before = parts;
    return keys;
  };
}
