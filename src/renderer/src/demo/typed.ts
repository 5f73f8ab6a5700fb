/*
 * Keeps typed values by place in one JSON object under a single storage key, read anew at each
 * call.
 */
import type { BridgeApi } from "../../../shared/contract.ts";
import type { TypedValues } from "../../../shared/types/typed.ts";
import { readJson, writeJson } from "./frame/storage.ts";

const KEY = "tm.typed";

export const typed: BridgeApi["typed"] = {
  all: async () => readJson<TypedValues>(KEY, {}),
  get: async (place) => readJson<TypedValues>(KEY, {})[place] ?? null,
  async keep(place, value) {
    // Takes the old entry out first, so null simply leaves it out.
    const { [place]: _, ...others } = readJson<TypedValues>(KEY, {});
    writeJson(KEY, value === null ? others : { ...others, [place]: value });
  },
};
