import { build } from "../scripts/setup.mjs";

// Handed on to the processes that a test run starts: whoever edits meanwhile doesn't change what is tested.
process.env.INKWREN_TESTED_BUILD ??= build();

/** The folder of the built program that the tests of this run start. */
export const BUILT_PROGRAM = process.env.INKWREN_TESTED_BUILD;
