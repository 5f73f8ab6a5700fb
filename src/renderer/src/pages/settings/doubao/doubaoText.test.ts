import { expect, test } from "vitest";
import { normalizeBridgeUrl } from "./doubaoText.ts";

test.each([
  [" ", true, ""],
  [undefined, true, ""],
  [" HTTP://127.0.0.1:8787/// ", true, "HTTP://127.0.0.1:8787"],
  ["127.0.0.1:8787/", true, "http://127.0.0.1:8787"],
  ["ftp://a.example", false, "ftp://a.example"],
  ["http://a b", false, "http://a b"],
  ["http:///", false, "http:"],
])("the bridge address %j is taken: %s", (input, ok, url) => {
  expect(normalizeBridgeUrl(input)).toMatchObject({ ok, url });
});
