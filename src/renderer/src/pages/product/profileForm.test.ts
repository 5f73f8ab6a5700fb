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

test("a wizard follows its product's profile, and another product's takes the form's place", () => {
  const empty = {
    productName: "",
    intro: "",
    price: "",
    sellingPoints: [] as string[],
    ratio: "16:9",
  };
  const wizard = newWizard({
    name: "test",
    runs: ["test.plans", "test.board"],
    form: empty,
    productFields: [
      ["productName", "产品名"],
      ["intro", "介绍"],
      ["price", "价格"],
      ["sellingPoints", "卖点"],
    ],
    fromProfile: ({ name, intro }) => ({ productName: name, intro }),
  });
  const save = (fields: { name?: string; intro?: string }) => {
    changeProfile(fields);
    saveProfileForm();
    wizard.open();
    return wizard.use.getState().form;
  };
  const takeBack = () => wizard.wayBack(wizard.use.getState()).onTakeBack();
  const first = { ...empty, productName: "砚", intro: "旧" };
  expect(save({ name: "砚", intro: "旧" })).toEqual(first);
  promptRun("test.plans").state.setState({ status: "done" });
  wizard.showStep(2);
  wizard.patch({ intro: "只改这一次", price: "39.9", ratio: "1:1" });
  const typed = { ...first, intro: "只改这一次", price: "39.9", ratio: "1:1" };
  expect(save({})).toEqual(typed);
  expect(save({ intro: "新" })).toEqual({ ...typed, intro: "新" });
  // On its way to the next name it has none.
  save({ name: "" });
  expect(wizard.use.getState()).toMatchObject({ step: 2, form: { price: "39.9" } });
  const mine = { ...save({ name: "砚" }), sellingPoints: ["轻"] };
  wizard.use.setState({ pointDraft: " 轻 " });

  const next = { ...empty, productName: "灯", intro: "亮", ratio: "1:1" };
  expect(save({ name: "灯", intro: "亮" })).toEqual(next);
  expect(wizard.use.getState()).toMatchObject({ step: 1, maxReached: 2, pointDraft: "" });
  expect(promptRun("test.plans").state.getState().status).toBe("done");
  takeBack();
  expect(save({ intro: "更亮" })).toEqual(mine);
  expect(wizard.use.getState().isFollowing).toBe(false);
  wizard.takeProfile();
  expect(wizard.use.getState()).toMatchObject({ isFollowing: true, form: { intro: "更亮" } });

  beginNextProduct();
  expect(save({})).toEqual(empty);
  expect(promptRun("test.plans").state.getState().status).toBe("idle");
  // As after a restart in the middle of a run: its step would be empty.
  wizard.showStep(2);
  wizard.open();
  expect(wizard.use.getState().step).toBe(1);
});
