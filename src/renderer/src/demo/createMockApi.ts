import type { BridgeApi, PushEvent, PushEvents } from "../../../shared/contract.ts";
import { account } from "./account/account.ts";
import { app, appWindow } from "./app.ts";
import { canvas } from "./canvas.ts";
import { capcut } from "./capcut.ts";
import { closeUnfinishedReplies } from "./chat/chat.ts";
import { doubao } from "./doubao.ts";
import { subscribe } from "./frame/push.ts";
import { finishWhenLeaving, now } from "./frame/time.ts";
import { hotnews } from "./hotnews.ts";
import { mcp } from "./mcp.ts";
import { models, updates } from "./models.ts";
import { pipeline } from "./pipeline/pipeline.ts";
import { projects } from "./projects/projects.ts";
import { publish } from "./publish.ts";
import { sessions } from "./sessions.ts";
import { settings } from "./settings.ts";
import { official } from "./skills/official.ts";
import { skills } from "./skills/skills.ts";
import { styles } from "./styles.ts";
import { typed } from "./typed.ts";

export { pictureAt } from "./frame/pictures.ts";

const on =
  <E extends PushEvent>(event: E) =>
  (listener: (payload: PushEvents[E]) => void) =>
    subscribe(event, listener);

/**
 * Stands in for the core where there is none: the whole bridge, answered from sample works, chats and
 * skills that live in the storage of the browser.
 */
export function createMockApi(): BridgeApi {
  const startedAt = now();
  finishWhenLeaving();
  closeUnfinishedReplies();
  return {
    app,
    window: appWindow,
    settings,
    sessions,
    projects,
    typed,
    pipeline,
    skills,
    account,
    official,
    models: models(startedAt),
    updates: updates(startedAt),
    canvas,
    styles,
    mcp,
    doubao,
    hotnews,
    publish,
    capcut,
    on: {
      chatDelta: on("chatDelta"),
      chatDone: on("chatDone"),
      pipelineEvent: on("pipelineEvent"),
      skillsChanged: on("skillsChanged"),
      windowMaximized: on("windowMaximized"),
      noticesWaiting: on("noticesWaiting"),
      changedElsewhere: on("changedElsewhere"),
    },
  };
}
