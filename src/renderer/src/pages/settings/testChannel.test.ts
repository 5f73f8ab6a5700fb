import { expect, test } from "vitest";
import { withoutMarkup } from "./testChannel.ts";

test.each([
  ["HTTP 401：a < b", "HTTP 401：a < b"],
  [
    "HTTP 404：<!doctype html><style>h1 { margin: 0 }</style><h1>Not\n Found</h1><p>ngi</p><scri",
    "HTTP 404： Not Found ngi",
  ],
])("the message %j reads %j", (message, words) => {
  expect(withoutMarkup(message)).toBe(words);
});
