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

const { beginNextProduct, changeProfile, finishProfile, saveProfileForm, useProfileForm } =
  await import("./profileForm.ts");
const { loadProductProfile } = await import("../../product/profile.ts");
const { newWizard } = await import("../../product/wizard/wizard.ts");
const { promptRun } = await import("../../studio/promptRun.ts");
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

test("a point that is typed goes along, and the next product begins with nothing", () => {
  useProfileForm.setState({ pointDraft: " 单手就能用 " });
  expect(finishProfile()).toBe(true);
  expect(loadProductProfile()).toMatchObject({ name: "砚", sellingPoints: ["单手就能用"] });
  beginNextProduct();
  expect(loadProductProfile()).toMatchObject({ name: "", sellingPoints: [] });
});

test("a wizard follows its product's profile, and begins anew with another product", () => {
  const wizard = newWizard({
    name: "test",
    runs: ["test.plans", "test.board"],
    form: { productName: "", intro: "", ratio: "16:9" },
    productFields: ["productName", "intro"],
    fromProfile: ({ name, intro }) => ({ productName: name, intro }),
  });
  const save = (fields: { name?: string; intro?: string }) => {
    changeProfile(fields);
    saveProfileForm();
    wizard.open();
    return wizard.use.getState().form;
  };
  const first = { productName: "砚", intro: "旧", ratio: "16:9" };
  expect(save({ name: "砚", intro: "旧" })).toEqual(first);
  promptRun("test.plans").state.setState({ status: "done" });
  wizard.showStep(2);
  wizard.patch({ intro: "只改这一次", ratio: "1:1" });
  expect(save({})).toEqual({ ...first, intro: "只改这一次", ratio: "1:1" });
  expect(save({ intro: "新" })).toEqual({ ...first, intro: "新", ratio: "1:1" });
  save({ name: "" });
  expect(wizard.use.getState().step).toBe(2);

  // Only the creator knows whether that is another one.
  expect(save({ name: "砚羽" })).toMatchObject({ productName: "" });
  wizard.open("renamed");
  expect(wizard.use.getState()).toMatchObject({ step: 2, form: { productName: "砚羽" } });

  expect(save({ name: "灯", intro: "亮" })).toMatchObject({ productName: "砚羽", intro: "新" });
  expect(wizard.use.getState().following).toBe("asks");
  wizard.open("another");
  expect(wizard.use.getState().form).toEqual({
    productName: "灯",
    intro: "亮",
    ratio: "16:9",
  });
  expect(wizard.use.getState()).toMatchObject({ step: 1, maxReached: 1 });
  expect(promptRun("test.plans").state.getState().status).toBe("idle");
  wizard.patch({ ratio: "1:1" });
  beginNextProduct();
  expect(save({})).toEqual({ productName: "", intro: "", ratio: "16:9" });
  // As after a restart in the middle of a run: its step would be empty.
  wizard.showStep(2);
  wizard.open();
  expect(wizard.use.getState().step).toBe(1);
});
