import { create } from "zustand";
import { saveTyped } from "../../../stores/typed/saveTyped.ts";
import { DEFAULT_MINUTES, DEFAULT_OUTLINE_EPISODES } from "./outlinePrompt.ts";

/** The conditions of an outline without a work; the numbers as they are typed. */
export interface FreeOutlineForm {
  genre: string;
  episodes: string;
  minutes: string;
  audience: string;
}

/** Outlives the page. */
export const useFreeOutlineForm = create<FreeOutlineForm>(() => ({
  genre: "都市逆袭",
  episodes: String(DEFAULT_OUTLINE_EPISODES),
  minutes: String(DEFAULT_MINUTES),
  audience: "抖音 / 红果短剧",
}));

saveTyped("freeOutline", useFreeOutlineForm, (form) => form);

/** Leaving a number's field empty or at zero gives it its default. */
export function settleNumbers(): void {
  useFreeOutlineForm.setState(({ episodes, minutes }) => ({
    episodes: String(Number(episodes) || DEFAULT_OUTLINE_EPISODES),
    minutes: String(Number(minutes) || DEFAULT_MINUTES),
  }));
}
