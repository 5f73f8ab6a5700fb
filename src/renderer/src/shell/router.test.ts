import { beforeEach, expect, test, vi } from "vitest";

let router: typeof import("./router.ts");
let address: URL;
let historyLength: number;

/** Follows what a browser window does with its fragment. */
async function openAt(fragment: string): Promise<void> {
  address = new URL(`https://app.localhost/${fragment}`);
  historyLength = 1;
  const window = new EventTarget();
  vi.stubGlobal("window", window);
  vi.stubGlobal("location", {
    get hash() {
      return address.hash;
    },
    set hash(value: string) {
      const before = address.hash;
      address.hash = value;
      if (address.hash === before) return;
      historyLength += 1;
      setTimeout(() => window.dispatchEvent(new Event("hashchange")));
    },
  });
  vi.stubGlobal("history", {
    replaceState: (_state: unknown, _title: string, url: string) => {
      address.hash = url;
    },
  });
  vi.resetModules();
  router = await import("./router.ts");
}

beforeEach(() => openAt("#/home"));

test.each([
  ["", "home", []],
  ["#", "home", []],
  ["#/", "home", []],
  ["#home", "home", []],
  ["#//chat//abc/", "chat", ["abc"]],
  ["#/Chat", "home", []],
  ["#/nosuchpage/x", "home", ["x"]],
  ["#/workbench/p1/c1", "workbench", ["p1", "c1"]],
  ["#/chat/a%20b", "chat", ["a b"]],
  ["#/chat/100%%20%E4%B9%A6", "chat", ["100% 书"]],
])("a window opened at %j shows %s", async (fragment, page, params) => {
  await openAt(fragment);
  expect(router.useRoute.getState()).toEqual({ page, params });
});

test("a new address adds to the history and is announced by the window", async () => {
  router.navigate("/workbench/p1");
  expect(address.hash).toBe("#/workbench/p1");
  expect(historyLength).toBe(2);
  await vi.waitFor(() =>
    expect(router.useRoute.getState()).toEqual({ page: "workbench", params: ["p1"] }),
  );
});

test.each(["#/chat/s1", "#/chat/%E4%B9%A6"])(
  "going to %s again tells every reader at once and adds no history",
  async (fragment) => {
    await openAt(fragment);
    const before = router.useRoute.getState();
    router.go.chat(decodeURIComponent(fragment.split("/")[2] ?? ""));
    expect(router.useRoute.getState()).toEqual(before);
    expect(router.useRoute.getState()).not.toBe(before);
    expect(historyLength).toBe(1);
  },
);

test("replaceRoute is seen by the readers, a silent rewriting of the address isn't", () => {
  router.replaceRoute("chat/s1");
  expect(address.hash).toBe("#/chat/s1");
  expect(router.useRoute.getState()).toEqual({ page: "chat", params: ["s1"] });
  expect(historyLength).toBe(1);

  history.replaceState(null, "", "#/chat/s2");
  expect(router.useRoute.getState().params).toEqual(["s1"]);
});

test("a guard holds a new address back until it agrees, and the last one gone to counts", async () => {
  const asked: string[] = [];
  const answers: ((answer: true | string) => void)[] = [];
  const release = router.guardRoute(({ page }) => {
    asked.push(page);
    return new Promise((resolve) => answers.push(resolve));
  });
  const goTo = async (page: string) => {
    const before = asked.length;
    router.navigate(page);
    await vi.waitFor(() => expect(asked).toHaveLength(before + 1));
  };
  const shown = () => router.useRoute.getState().page;
  await goTo("chat");
  answers.shift()?.("#/home/own");
  await vi.waitFor(() => expect(address.hash).toBe("#/home/own"));
  expect(shown()).toBe("home");

  // Pressed twice: the second press is held back, too.
  for (const page of ["tasks", "novel", "novel"]) await goTo(page);
  expect(shown()).toBe("home");
  for (const answer of ["#/home", "#/home", true] as const) answers.shift()?.(answer);
  await vi.waitFor(() => expect(shown()).toBe("novel"));
  expect(address.hash).toBe("#/novel");

  release();
  router.navigate("music");
  await vi.waitFor(() => expect(shown()).toBe("music"));
  expect(asked).not.toContain("music");
});

test("an optional id that is missing or empty leads to the bare page", () => {
  router.go.canvas("");
  expect(address.hash).toBe("#/canvas");
  router.go.workbench("p1", "c1");
  expect(address.hash).toBe("#/workbench/p1/c1");
});
