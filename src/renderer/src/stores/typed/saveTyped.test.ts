/*
 * Checks how typed values get from the disk into stores and back, with a scripted api in place of
 * the core. The values live in one module that keeps them from test to test, so no two tests use
 * the same place names. The first test hands them over with `tellRead`; later ones go through
 * `readTypedAgain`, or look at what a form sends to the disk.
 */
import { expect, test, vi } from "vitest";
import { createStore } from "zustand/vanilla";
import { later, script } from "../../api/scriptedApi.ts";
import { saveTyped, WRITE_DELAY_MS } from "./saveTyped.ts";
import { typedForm } from "./typedForm.ts";
import { readTyped, readTypedAgain, tellRead, writeTyped } from "./typedPlaces.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

interface Form {
  title: string;
  /** New in this version. */
  tags: string[];
}
const EMPTY: Form = { title: "", tags: [] };

test("what another version stored has all that this one reads", async () => {
  const stored = {
    "page/form": { title: "潮信", older: 1 },
    "page/open": { title: 5, tags: "海" },
    "page/step": "2",
    "forms/a": { title: "归航", tags: {} },
    "forms/b": "归航",
  };
  script({ "typed.all": () => stored });
  await readTyped();
  tellRead();

  // `open` is null at first, so its shape has to come from the sample given below.
  const page = createStore(() => ({ form: EMPTY, open: null as Form | null, step: 1 }));
  saveTyped("page", page, (state) => state, { open: EMPTY });
  const form = { title: "潮信", tags: [], older: 1 };
  expect(page.getState()).toEqual({ form, open: EMPTY, step: 1 });

  const forms = createStore<Record<string, Form>>(() => ({}));
  saveTyped("forms", forms, (state) => state, EMPTY);
  expect(forms.getState()).toEqual({ a: { title: "归航", tags: [] } });
});

test("what is typed on another computer shows here, but over nothing that was typed here since", async () => {
  const typed = createStore(() => ({ script: "", idea: "", conflict: "" }));
  // An empty script is left out here, so it is undefined both now and before, and the stored text
  // may come in. The idea differs from its initial "", so "码头" doesn't replace it.
  saveTyped("both", typed, ({ script, ...always }) => ({ ...(script && { script }), ...always }));
  typed.setState({ idea: "灯塔" });
  const stored = { "both/script": "雨停了。", "both/idea": "码头", "both/conflict": "灯灭了" };
  script({ "typed.all": () => stored });
  await readTypedAgain();
  expect(typed.getState()).toEqual({ script: "雨停了。", idea: "灯塔", conflict: "灯灭了" });
  stored["both/script"] = "雨停了。雾散了。";
  await readTypedAgain();
  expect(typed.getState()).toMatchObject({ script: "雨停了。雾散了。", idea: "灯塔" });
});

test("a text that was cut and put back while a slow disk was read stays", async () => {
  const typed = createStore(() => ({ script: "" }));
  saveTyped("slow", typed, ({ script }) => (script ? { script } : {}));
  script({ "typed.all": () => ({ "slow/script": "雨停了。" }) });
  await readTypedAgain();
  const disk = later<Record<string, string>>();
  script({ "typed.all": () => disk.promise });
  const look = readTypedAgain();
  // After these two writes the text equals the one from before the read, so comparing values
  // wouldn't show that the pending answer is outdated. The place counts as written since the disk
  // was asked, and that alone keeps the "" out.
  await writeTyped("slow/script", "");
  await writeTyped("slow/script", "雨停了。");
  disk.give({ "slow/script": "" });
  await look;
  expect(typed.getState()).toEqual({ script: "雨停了。" });
});

test("a form that was sent is forgotten at once: after a crash it would be sent twice", async () => {
  vi.useFakeTimers();
  const written: unknown[] = [];
  script({ "typed.keep": (place, value) => void written.push([place, value]) });
  const form = typedForm("card", EMPTY);
  form.change({ title: "沈砚" }, "work");
  vi.advanceTimersByTime(WRITE_DELAY_MS);
  // No timer is advanced after this: the null has to be sent within the call itself.
  form.clear("work");
  expect(written).toEqual([
    ["card/work", { title: "沈砚", tags: [] }],
    ["card/work", null],
  ]);
  vi.useRealTimers();
});
