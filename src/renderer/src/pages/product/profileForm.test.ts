import { beforeEach, expect, test, vi } from "vitest";

const stored = new Map<string, string>();
let isFull = false;
vi.stubGlobal("localStorage", {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem(key: string, value: string) {
    if (isFull) throw new Error("full");
    stored.set(key, value);
  },
});
vi.stubGlobal("location", { hash: "" });
vi.stubGlobal("window", { addEventListener: () => {} });
vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const { changeProfile, saveProfileForm, useProfileForm } = await import("./profileForm.ts");
const { newWizard } = await import("../../product/wizard/wizard.ts");
const { useUi } = await import("../../stores/ui/ui.ts");

beforeEach(() => {
  isFull = false;
});

test("a profile that storage refuses stays unsaved, and the creator hears of it", () => {
  changeProfile({ name: " 砚 " });
  isFull = true;
  expect(saveProfileForm()).toBe(false);
  expect(useProfileForm.getState()).toMatchObject({ isChanged: true, profile: { name: " 砚 " } });
  expect(useUi.getState().toasts).toMatchObject([{ kind: "error" }]);
  isFull = false;
  expect(saveProfileForm()).toBe(true);
  expect(useProfileForm.getState()).toMatchObject({ isChanged: false, profile: { name: "砚" } });
});

test("a wizard takes over what changed in the profile, and keeps its own edits", () => {
  const wizard = newWizard("test", { name: "", intro: "", ratio: "16:9" }, ({ name, intro }) => ({
    name,
    intro,
  }));
  const save = (fields: { name?: string; intro?: string }) => {
    changeProfile(fields);
    saveProfileForm();
    wizard.takeProfile();
    return wizard.use.getState().form;
  };
  expect(save({ name: "砚", intro: "旧" })).toEqual({ name: "砚", intro: "旧", ratio: "16:9" });
  wizard.patch({ intro: "只改这一次", ratio: "1:1" });
  expect(save({})).toEqual({ name: "砚", intro: "只改这一次", ratio: "1:1" });
  expect(save({ name: "砚台" })).toEqual({ name: "砚台", intro: "只改这一次", ratio: "1:1" });
  expect(save({ intro: "新" }).intro).toBe("新");
});
