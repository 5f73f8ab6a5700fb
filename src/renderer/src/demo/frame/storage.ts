import { notify } from "./notices.ts";

/** What the browser has no room for: it lasts until the page is loaded again. */
const unstored = new Map<string, string>();

/** What is stored under the key; the fallback for nothing, and for what can't be read. */
export function readJson<T>(key: string, fallback: T): T {
  try {
    const text = unstored.get(key) ?? localStorage.getItem(key);
    return text ? JSON.parse(text) : fallback;
  } catch {
    return fallback;
  }
}

export function writeJson(key: string, value: unknown): void {
  const text = JSON.stringify(value);
  try {
    localStorage.setItem(key, text);
    unstored.delete(key);
  } catch {
    const isNews = !unstored.has(key);
    unstored.set(key, text);
    if (isNews) notify("浏览器存不下刚才添加的内容：它只保留到刷新页面。");
  }
}

/** Every key that begins so. */
export function removeStored(start: string): void {
  for (const key of [...Object.keys(localStorage), ...unstored.keys()]) {
    if (!key.startsWith(start)) continue;
    unstored.delete(key);
    localStorage.removeItem(key);
  }
}
