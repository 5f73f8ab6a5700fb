import { expect, test } from "vitest";
import { withScheme } from "./withScheme.ts";

test.each([
  [" api.example.com/v1 ", "https://api.example.com/v1"],
  ["api.example.com:8443/v1", "https://api.example.com:8443/v1"],
  ["10.example.com", "https://10.example.com"],
  ["8.8.8.8", "https://8.8.8.8"],
  ["127.0.0.1:8787", "http://127.0.0.1:8787"],
  ["localhost:11434/v1", "http://localhost:11434/v1"],
  ["[::1]:8080/v1", "http://[::1]:8080/v1"],
  ["192.168.1.5", "http://192.168.1.5"],
  ["172.20.0.2:3000", "http://172.20.0.2:3000"],
  ["nas.local/v1", "http://nas.local/v1"],
  ["HTTPS://a.example", "HTTPS://a.example"],
  ["ftp://a.example", "ftp://a.example"],
  [" ", ""],
])("the address %j is taken as %j", (typed, address) => {
  expect(withScheme(typed)).toBe(address);
});
