import { expect, test } from "vitest";
import { withTypedPoint } from "./typedPoint.ts";

const full = Array.from({ length: 12 }, (_, place) => `点${place}`);

test.each([
  [["轻"], " 快 ", ["轻", "快"], ""],
  [["轻"], "轻", ["轻"], ""],
  [["轻"], " ", ["轻"], ""],
  [full, "快", full, "快"],
])("%j with %j typed beside them", (points, typed, all, draft) => {
  expect(withTypedPoint({ points, draft: typed })).toEqual({ points: all, draft });
});
