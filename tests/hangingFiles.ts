import { ForksPoolWorker, type PoolRunnerInitializer } from "vitest/node";

/** Longer than any test waits: one that does nothing but wait is ended by its own time limit. */
const SILENCE_MS = 5 * 60_000;

/** Ends a test file from which nothing comes any more, such as one in an endless loop, and names it. */
class ListeningWorker extends ForksPoolWorker {
  override readonly name = "listening";
  #silence?: NodeJS.Timeout;
  #fail = (_: Error) => {};

  override on(event: string, callback: (arg: unknown) => void): void {
    if (event === "error") this.#fail = callback;
    super.on(event, callback);
  }

  override send(request: Parameters<ForksPoolWorker["send"]>[0]): void {
    super.send(request);
    if (request.type !== "run") return;
    const file = request.context.files.map(({ filepath }) => filepath).join(", ");
    this.#silence = setTimeout(() => this.#fail(new Error(`${file} hangs`)), SILENCE_MS);
    super.on("message", () => this.#silence?.refresh());
  }

  override async stop(): Promise<void> {
    clearTimeout(this.#silence);
    await super.stop();
  }
}

export const listeningPool: PoolRunnerInitializer = {
  name: "listening",
  createPoolWorker: (options) => new ListeningWorker(options),
};
