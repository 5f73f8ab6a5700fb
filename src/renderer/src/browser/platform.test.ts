import { expect, test, vi } from "vitest";

test.each([
  { platform: "MacIntel", userAgent: "", tag: "mac", save: "⌘S", metaCounts: true },
  { platform: "", userAgent: "(Macintosh; Windows)", tag: "mac", save: "⌘S", metaCounts: true },
  { platform: "Win32", userAgent: "Windows NT", tag: "win", save: "Ctrl+S", metaCounts: false },
  { platform: "", userAgent: "", tag: "linux", save: "Ctrl+S", metaCounts: false },
])("$platform $userAgent is $tag", async ({ platform, userAgent, tag, save, metaCounts }) => {
  vi.stubGlobal("navigator", { platform, userAgent });
  vi.resetModules();
  const facts = await import("./platform.ts");
  expect(facts.platformTag).toBe(tag);
  expect(facts.SAVE_SHORTCUT).toBe(save);
  expect(facts.isAccelKey({ metaKey: true, ctrlKey: false })).toBe(metaCounts);
  expect(facts.isAccelKey({ metaKey: false, ctrlKey: true })).toBe(true);
});
