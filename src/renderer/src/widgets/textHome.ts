/** What sees to it that typed text outlives the program, however that ends. */
export interface TextHome {
  readonly keptAs: string;
}

/**
 * Where the text of a field for longer text lives: with the saver of a record (`fieldSaver`), under a name
 * of its own (`keepTyped`, `typedForm`), or nowhere. Only cookies, keys, arguments of tools and fields that
 * nobody types into live nowhere.
 */
export type Keeps = TextHome | "nowhere";
