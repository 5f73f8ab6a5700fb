/** What sees to it that typed text outlives the program, however that ends. */
export interface TextSaver {
  readonly savedAs: string;
}

/**
 * Who saves the text of a field for longer text: the saver of a record (`fieldSaver`), one for this text
 * alone (`saveTyped`, `typedForm`), or nobody. Only cookies, keys, arguments of tools and fields that nobody
 * types into are saved by nobody.
 */
export type SavedBy = TextSaver | "nobody";
