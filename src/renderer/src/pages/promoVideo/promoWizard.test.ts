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

const TEA = {
  ...loadProductProfile(),
  name: "云秀",
  sellingPoints: ["高山"],
  referenceUrl: "https://tea.example",
};

function save(fields: Partial<typeof TEA>) {
  saveProductProfile({ ...loadProductProfile(), ...fields });
  promoWizard.open();
  return promoWizard.use.getState().following;
}

/** What the model is asked with. */
const request = () => composePromoPlanPrompt(promoWizard.briefOf(null).form);

/** As a run leaves it. */
function write(text: string): void {
  const reply = { text, source: promoWizard.source(), cutOff: false, sessionId: text };
  promptRun("promo.plans").state.setState({ status: "done", reply });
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
    expect(save({ name, sellingPoints: ["高山", "头采"], audience: "茶友" })).toBe("no");
    expect(request()).toContain("产品名：羊奶皂");
    expect(request()).not.toMatch(/tea|头采|茶友/);
  }

  const asked = request();
  promoWizard.takeProfile();
  expect(request()).toMatch(/产品名：云岫.*头采.*茶友.*tea\.example/s);
  promoWizard.wayBack(promoWizard.use.getState()).onTakeBack();
  expect(request()).toBe(asked);
});

test("a new name asks before anything written goes, whatever else has changed", () => {
  expect(save({ name: "云岫", intro: "一口入山" })).toBe("yes");
  write("云岫，一口入山");
  expect(save({ name: "云岫山茶", intro: "一口进山" })).toBe("asks");
  promoWizard.open("renamed");
  expect(promoWizard.underNewName(written())?.text).toBe("云岫山茶，一口入山");
  expect(request()).toContain("一句话介绍：一口进山");
  expect(save({ name: "羊奶皂" })).toBe("asks");
  promoWizard.open("another");
  expect(written()).toBeNull();
});

test("a reply that is used for a name corrected in the form goes by that name", () => {
  write("云秀，高山来的");
  promoWizard.patch({ productName: "云岫" });
  const reply = written();
  expect(promoWizard.isOutdated(reply)).toBe(true);
  if (reply) promoWizard.takeForm(reply);
  expect(promoWizard.isOutdated(written())).toBe(false);
  expect(promoWizard.underNewName(written())?.text).toBe("云岫，高山来的");
  // Both are names of the profile's product now.
  expect(request()).toContain("https://tea.example");
  expect(save({ sellingPoints: ["头采"] })).toBe("yes");
});
