type Key = Pick<KeyboardEvent, "key" | "code" | "ctrlKey" | "metaKey" | "shiftKey" | "altKey">;

/** Help, reloading, a text cursor everywhere, developer tools. */
const ALONE = new Set(["F1", "F5", "F7", "F12"]);
/** Beside Ctrl or ⌘: reloading, and all that opens another window. */
const WITH_COMMAND = new Set(["h", "j", "n", "o", "p", "r", "s", "t", "u"]);
/** With Shift too, or with ⌥ on a Mac: developer tools. By code, as ⌥ changes what the key types. */
const DEVELOPER_CODES = new Set(["KeyC", "KeyI", "KeyJ", "KeyU"]);
/** Beside Ctrl, for people who mean to close a document's tab: here they would end the program. */
const CLOSING = new Set(["w", "f4"]);

/** Keys with which the engine would do something that no writer means. */
export function isEngineKey(event: Key, isMac: boolean): boolean {
  if (ALONE.has(event.key)) return true;
  // On a Mac, Ctrl and a letter move the text cursor.
  if (!(isMac ? event.metaKey : event.ctrlKey)) return false;
  const key = event.key.toLowerCase();
  if (WITH_COMMAND.has(key) || (!isMac && CLOSING.has(key))) return true;
  return (event.shiftKey || (isMac && event.altKey)) && DEVELOPER_CODES.has(event.code);
}
