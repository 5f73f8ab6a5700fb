// One of two computers: a core, and the pages that a creator has open. It does what the test tells it, one
// thing after the other, and answers when the disk has it.
import { doLastWork } from "../../src/main/base/quit.ts";
import { startCore } from "../../src/main/core.ts";
import { headlessPlatform } from "../../src/main/platform/headless.ts";
import { appendMessage, sessionsStored } from "../../src/main/services/sessions/sessions.ts";
import type { PushEvent } from "../../src/shared/contract.ts";

const [userDataDir = ""] = process.argv.slice(2);
const core = await startCore(headlessPlatform({ userDataDir }));

/** What crosses the bridge arrives as a copy. */
const cross = <T>(value: T): T => (value === undefined ? value : JSON.parse(JSON.stringify(value)));
const membersBy = (make: (name: string) => unknown) =>
  new Proxy({}, { get: (_, name) => make(String(name)) });
const invoke = core.invoke as unknown as (name: string, ...args: unknown[]) => Promise<unknown>;
Object.assign(globalThis, {
  window: new EventTarget(),
  document: { hasFocus: () => true },
  api: membersBy((namespace) =>
    membersBy((name) =>
      namespace === "on"
        ? (listener: (payload: unknown) => void) =>
            core.onPush((event: PushEvent, payload) => event === name && listener(cross(payload)))
        : async (...args: unknown[]) => cross(await invoke(`${namespace}.${name}`, ...cross(args))),
    ),
  ),
});

// The pages look for the bridge as they load.
const { useCanvas } = await import("../../src/renderer/src/canvas/useCanvas.ts");
const { useDocs } = await import("../../src/renderer/src/pages/docs/useDocs.ts");
const { followReplaced } = await import("../../src/renderer/src/stores/projects/replacedWorks.ts");
followReplaced();

const ACTIONS = {
  async open() {
    const [work] = await core.invoke("projects.list");
    const project = work && (await core.invoke("projects.get", work.id));
    if (!project) throw new Error("no work");
    useDocs.getState().enter(cross(project));
    await useCanvas.getState().load(project.id);
    await core.invoke("publish.drafts");
    await core.invoke("sessions.list");
  },

  /** The sentence goes wherever a creator may write one. */
  async write(sentence: string) {
    const [session] = await core.invoke("sessions.list");
    const createdAt = new Date().toISOString();
    await appendMessage(session?.id ?? "", {
      id: sentence,
      role: "user",
      content: sentence,
      createdAt,
    });
    await sessionsStored();
    await core.invoke("publish.save", { title: sentence });

    const docs = useDocs.getState();
    docs.createDoc("note", sentence);
    const [first] = useDocs.getState().docs;
    if (first) docs.updateContent(first.id, `${first.content}${sentence}`);
    if (!(await docs.saveNow())) throw new Error("the documents aren't stored");

    const canvas = useCanvas.getState();
    const card = canvas.createNode("text") ?? "";
    canvas.updateNodeData(card, { content: sentence });
    await canvas.persistNow();
    if (useCanvas.getState().saveFailure) throw new Error("the canvas isn't stored");
  },

  end: doLastWork,
};

export type Action = keyof typeof ACTIONS;

process.on("message", async ([action, sentence = ""]: [Action, string?]) => {
  const failure = await ACTIONS[action](sentence).catch((error: Error) => error.stack);
  process.send?.(failure ?? null);
  if (action === "end") process.exit();
});
process.send?.(null);
