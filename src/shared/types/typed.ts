/** What was typed and no other store holds yet, by the name of its place. */
export type TypedValues = Record<string, unknown>;
