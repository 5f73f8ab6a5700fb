import { test } from "vitest";
import { killTrial } from "./trial.ts";

test("a core killed while it writes leaves whole files behind", () => killTrial(10));
