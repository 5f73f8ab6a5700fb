import { createStore, type StoreApi } from "zustand/vanilla";
import { messageOf } from "../../../../shared/messageOf.ts";
import type { DoubaoVideoTask } from "../../../../shared/types/doubao.ts";
import { api } from "../../api/bridge.ts";
import { copyText } from "../../browser/clipboard.ts";
import {
  fillVideoPlace,
  loadVideoTasks,
  makeVideoTask,
  useVideoTasks,
  videoPlace,
} from "../../stores/doubao/videoTasks.ts";
import { copyAndTell } from "../../stores/ui/copyAndTell.ts";
import { useUi } from "../../stores/ui/ui.ts";
import type { Filmed } from "../packageParts.ts";
import { type TaskOwner, type TaskPrefix, taskOfShot } from "./taskFacts.ts";

/** Whatever length the prompt asks for. */
const TASK_SECONDS = 5;

const PLACE_TEXTS = {
  missing: "请填写视频链接或本地路径",
  stored: "已回填，任务标记为完成",
};

/** What a wizard calls things. */
export interface ShotTaskTexts {
  /** The toast after the prompt went to the Doubao page. */
  handedOver: string;
  /** The toast after a video came back at once. */
  made: string;
  /** The toast when the clipboard refuses a prompt. */
  notCopied: string;
}

export interface Shot {
  index: number;
  prompt: string;
}

export interface ShotTasksState {
  isLoading: boolean;
  /** The shot whose request was sent last, until any request has ended. */
  busyShot: number | null;
  /** The shot whose prompt the clipboard refused: it is shown to be selected by hand. */
  uncopied: Shot | null;
  /** The task of which the creator is telling where its video is. */
  backfill: { taskId: string; place: string; isSaving: boolean } | null;
}

/** One wizard's shots on their way to becoming videos. */
export interface ShotTasks {
  prefix: TaskPrefix;
  state: StoreApi<ShotTasksState>;
  loadTasks(): Promise<void>;
  generate(shot: Shot, ratio: string): Promise<void>;
  /** Answers whether the prompt is on the clipboard. */
  copyShotPrompt(shot: Shot): Promise<boolean>;
  openBackfill(task: DoubaoVideoTask): void;
  typeBackfill(place: string): void;
  closeBackfill(): void;
  submitBackfill(): Promise<void>;
  /** With their newest videos: not those of an earlier storyboard, whose shots showed something else. */
  withVideos<Numbered extends Pick<Shot, "index">>(
    shots: readonly Numbered[],
    promptOf: (shot: Numbered) => string,
    owner: TaskOwner,
  ): Filmed<Numbered>[];
}

/** To be made once for each wizard: it outlives the page, as a video that is being made does. */
export function newShotTasks(prefix: TaskPrefix, texts: ShotTaskTexts): ShotTasks {
  const state = createStore<ShotTasksState>(() => ({
    isLoading: false,
    busyShot: null,
    uncopied: null,
    backfill: null,
  }));
  const { toast } = useUi.getState();

  async function loadTasks(): Promise<void> {
    state.setState({ isLoading: true });
    await loadVideoTasks();
    state.setState({ isLoading: false });
  }

  async function generate(shot: Shot, ratio: string): Promise<void> {
    state.setState({ busyShot: shot.index });
    try {
      const task = await makeVideoTask({
        prompt: shot.prompt,
        ratio,
        durationSec: TASK_SECONDS,
        nodeId: `${prefix}${shot.index}`,
      });
      if (task.status === "pending") await handOver(shot);
      else if (task.status === "error") toast(`生成失败：${task.error || "未知错误"}`, "error");
      else if (task.status === "done") toast(texts.made, "success");
      else toast("任务已提交，正在生成", "success");
    } catch (error) {
      toast(messageOf(error, "生成失败"), "error");
    } finally {
      state.setState({ busyShot: null });
    }
  }

  /** The creator pastes the prompt into the Doubao page. */
  async function handOver(shot: Shot): Promise<void> {
    const isCopied = await copyText(shot.prompt);
    state.setState({ uncopied: isCopied ? null : shot });
    await api.doubao.openWeb(shot.prompt);
    if (isCopied) toast(texts.handedOver);
    else toast(texts.notCopied, "error");
  }

  async function copyShotPrompt(shot: Shot): Promise<boolean> {
    const done = `镜头 ${shot.index} 提示词已复制`;
    const isCopied = await copyAndTell(shot.prompt, done, texts.notCopied);
    state.setState({ uncopied: isCopied ? null : shot });
    return isCopied;
  }

  async function submitBackfill(): Promise<void> {
    const { backfill } = state.getState();
    if (!backfill || backfill.isSaving) return;
    const { taskId, place } = backfill;
    changeBackfill({ isSaving: true });
    const isStored = await fillVideoPlace(taskId, place, PLACE_TEXTS);
    if (state.getState().backfill?.taskId !== taskId) return;
    if (isStored) state.setState({ backfill: null });
    else changeBackfill({ isSaving: false });
  }

  function changeBackfill(fields: Partial<NonNullable<ShotTasksState["backfill"]>>): void {
    state.setState(({ backfill }) => ({ backfill: backfill && { ...backfill, ...fields } }));
  }

  return {
    prefix,
    state,
    loadTasks,
    generate,
    copyShotPrompt,
    openBackfill: (task) =>
      state.setState({
        backfill: { taskId: task.id, place: videoPlace(task), isSaving: false },
      }),
    typeBackfill: (place) => changeBackfill({ place }),
    closeBackfill: () => state.setState({ backfill: null }),
    submitBackfill,
    withVideos(shots, promptOf, owner) {
      const made = useVideoTasks.getState().tasks.filter(videoPlace);
      return shots.map((shot) => {
        const [picture] = promptOf(shot).split("\n", 1);
        const ofPicture = made.filter(({ prompt }) => prompt.startsWith(`${picture}\n`));
        const task = taskOfShot(ofPicture, prefix, shot.index, owner);
        return task ? { ...shot, video: videoPlace(task) } : shot;
      });
    },
  };
}
