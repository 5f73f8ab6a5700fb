import { expect, test, vi } from "vitest";
import type { Project } from "../../../../../shared/types/project.ts";
import { push, script } from "../../../api/scriptedApi.ts";
import { usePipelines } from "../../../stores/pipelines/pipelines.ts";
import { standingFailures } from "../../../stores/pipelines/standingFailures.ts";
import { connectPushes, useUi } from "../../../stores/ui/ui.ts";
import { extractCharacters, tellExtraction } from "./extraction.ts";

vi.mock("../../../api/bridge.ts", () => import("../../../api/scriptedApi.ts"));
vi.hoisted(() => vi.stubGlobal("window", new EventTarget()));

connectPushes();
usePipelines.getState().attach();

test("what a cancelled run kept is shown, and can be gone on with", async () => {
  script({
    "projects.get": (id) => ({ id, volumes: [] }) as unknown as Project,
    "pipeline.run": () => ({ requestId: "r" }),
    "pipeline.cancel": () => true,
  });
  const changed = vi.fn();
  const tell = async () => {
    const { r } = usePipelines.getState().running;
    if (r?.done) await tellExtraction(r, changed);
  };
  await extractCharacters("a");
  await usePipelines.getState().cancel("r");
  await tell();
  await tell();
  const shortfall = "读到第 2 段停下了";
  const message = `已写入 3 张角色卡。${shortfall}`;
  push("pipelineEvent", {
    sessionId: "",
    requestId: "r",
    stage: "done",
    progress: 100,
    label: "",
    result: { kind: "characters", ok: true, text: "", message, shortfall },
  });
  await tell();
  expect(changed).toHaveBeenCalledOnce();
  expect(standingFailures(usePipelines.getState().running, "a")).toHaveLength(1);
  const told = useUi.getState().toasts.map(({ text }) => text);
  expect(told).toEqual(["已开始从剧本提取角色…", "已取消", message]);
});
