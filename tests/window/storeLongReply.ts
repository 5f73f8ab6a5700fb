import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Session } from "../../src/shared/types/session.ts";
import type { App } from "./launch.ts";

/** What an earlier run may have left: a reply of five million characters. Answers its chat's id. */
export async function storeLongReply(app: App): Promise<string> {
  const { id } = await app.page.evaluate(() => api.sessions.create());
  await app.quit();
  const file = join(app.dataRoot, "data", "sessions.json");
  const sessions: Session[] = JSON.parse(readFileSync(file, "utf8"));
  const lines = "他没有回头。\n".repeat(350_000);
  const content = `[1]: https://inkwren.example\n\n${lines}\n${"雨".repeat(2_500_000)}`;
  const messages = [{ id: "long", role: "assistant", content, createdAt: "" }];
  writeFileSync(
    file,
    JSON.stringify(sessions.map((one) => (one.id === id ? { ...one, messages } : one))),
  );
  await app.restart();
  return id;
}
