import { beforeEach, expect, test, vi } from "vitest";

const stored = new Map<string, string>();
vi.stubGlobal("localStorage", {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => void stored.set(key, value),
});
vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const { promoWizard } = await import("./promoWizard.ts");
const { composePromoPlanPrompt } = await import("./prompts.ts");
const { goOnToNextProduct } = await import("../../product/currentProduct.ts");
const { loadProductProfile, saveProductProfile } = await import("../../product/profile.ts");
const { promptRun } = await import("../../studio/promptRun.ts");
const { useUi } = await import("../../stores/ui/ui.ts");

const TEA = {
  ...loadProductProfile(),
  name: "云秀",
  sellingPoints: ["高山"],
  referenceUrl: "https://tea.example",
};

function save(fields: Partial<typeof TEA>) {
  saveProductProfile({ ...loadProductProfile(), ...fields });
  promoWizard.open();
  return promoWizard.use.getState().isFollowing;
}

/** What the model is asked with. */
const request = () => composePromoPlanPrompt(promoWizard.briefOf(null).form);

/** As a run leaves it. */
function write(
  text: string,
  run = "promo.plans",
  { status = "done", cutOff = false }: { status?: "done" | "error"; cutOff?: boolean } = {},
): void {
  const reply = { text, source: promoWizard.source(), cutOff, sessionId: text };
  promptRun(run).state.setState({ status, reply });
}
const written = () => promptRun("promo.plans").state.getState().reply;

beforeEach(() => {
  goOnToNextProduct();
  save(TEA);
});

test("the model hears of one product while the form and the profile tell of two", () => {
  expect(request()).toContain("参考链接：https://tea.example");
  promoWizard.patch({ productName: "羊奶皂", sellingPoints: ["不拔干"] });
  write("羊奶皂");
  for (const name of ["云秀", "云岫"]) {
    expect(save({ name, sellingPoints: ["高山", "头采"], audience: "茶友" })).toBe(false);
    expect(request()).toContain("产品名：羊奶皂");
    expect(request()).not.toMatch(/tea|头采|茶友/);
  }

  const asked = request();
  promoWizard.takeProfile();
  expect(request()).toMatch(/产品名：云岫.*头采.*茶友.*tea\.example/s);
  promoWizard.wayBack(promoWizard.use.getState()).onTakeBack();
  expect(request()).toBe(asked);
});

test("a corrected name leaves what was written, and takes no part of it for the new one", () => {
  write("云秀，高山来的");
  const reply = written();
  expect(save({ name: "云岫", sellingPoints: ["头采"], referenceUrl: "" })).toBe(true);
  expect(written()).toBe(reply);
  expect(request()).toMatch(/产品名：云岫.*头采/s);
  expect(request()).not.toContain("参考链接");
  expect(composePromoPlanPrompt(promoWizard.briefOf(reply).form)).toMatch(
    /产品名：云秀.*高山.*tea\.example/s,
  );
  // Taken back, the product has its own link again.
  promoWizard.wayBack(promoWizard.use.getState()).onTakeBack();
  expect(promoWizard.changesSince(reply)).toEqual([]);
});

test("a storyboard that came unseen can be reached from the next product's first step", () => {
  write("镜头", "promo.storyboard");
  save({ name: "羊奶皂" });
  promoWizard.showBoard();
  expect(promoWizard.use.getState()).toMatchObject({ step: 1, maxReached: 3 });
});

test.each([
  { step: 1, shown: 1, toasts: ["分镜已生成，可在「出片」查看"] },
  { step: 1, cutOff: true, shown: 1, toasts: ["分镜没有写完，可在「出片」查看"] },
  { step: 1, cutOff: true, status: "error", shown: 1, toasts: [] },
  { step: 2, shown: 3, toasts: [] },
] as const)("a storyboard that comes on step $step leaves step $shown, and says $toasts", (row) => {
  const { step, shown, toasts, ...end } = row;
  useUi.setState({ toasts: [] });
  promoWizard.showStep(step);
  write("镜头", "promo.storyboard", end);
  // The page is drawn again.
  for (const _ of "12") promoWizard.showBoard();
  expect(promoWizard.use.getState()).toMatchObject({ step: shown, maxReached: 3 });
  expect(useUi.getState().toasts.map(({ text }) => text)).toEqual(toasts);
});
