import { Copy } from "lucide-react";
import { useStore } from "zustand";
import { BannedText } from "../../product/BannedText.tsx";
import { GenerateShotButton } from "../../product/shotTasks/GenerateShotButton.tsx";
import { TaskBadge } from "../../product/shotTasks/ShotTaskPanel.tsx";
import { type TaskOwner, taskOfShot } from "../../product/shotTasks/taskFacts.ts";
import { UncopiedPrompt } from "../../product/shotTasks/UncopiedPrompt.tsx";
import { useVideoTasks } from "../../stores/doubao/videoTasks.ts";
import { Button } from "../../widgets/Button.tsx";
import type { SellingRequest } from "./request.ts";
import styles from "./ShotTable.module.css";
import { lockedShotPrompt } from "./sellingShotPrompt.ts";
import { sellingTasks } from "./sellingWizard.ts";
import type { SellingShot } from "./storyboard.ts";

const COLUMNS = {
  order: "镜号 / 时长",
  visual: "画面",
  words: "口播 / 字幕",
  lock: "商品锁定",
  actions: "操作",
};

interface ShotTableProps {
  shots: readonly SellingShot[];
  request: SellingRequest;
  owner: TaskOwner;
}

export function ShotTable({ shots, request, owner }: ShotTableProps) {
  return (
    <div className={styles.box}>
      <table className={styles.shots} aria-label="带货分镜表">
        <thead>
          <tr>
            {Object.values(COLUMNS).map((column) => (
              <th key={column}>{column}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {shots.map((shot, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: shot numbers may repeat
            <ShotRow key={place} shot={shot} request={request} owner={owner} />
          ))}
        </tbody>
      </table>
    </div>
  );
}

interface ShotRowProps {
  shot: SellingShot;
  request: SellingRequest;
  owner: TaskOwner;
}

function ShotRow({ shot, request, owner }: ShotRowProps) {
  const { index, time, visual, voiceover, subtitle, productLock } = shot;
  const prompt = lockedShotPrompt(request, shot);
  const task = useVideoTasks(({ tasks }) => taskOfShot(tasks, sellingTasks.prefix, index, owner));
  const isUncopied = useStore(
    sellingTasks.state,
    ({ uncopied }) => uncopied?.index === index && uncopied.prompt === prompt,
  );
  return (
    <>
      <tr>
        <td data-label={COLUMNS.order}>
          <div className={styles.order}>
            <b>{index}</b>
            <span>{time || "—"}</span>
            {task && <TaskBadge task={task} />}
          </div>
        </td>
        <td data-label={COLUMNS.visual}>
          <p>
            <BannedText text={visual || "—"} />
          </p>
        </td>
        <td data-label={COLUMNS.words}>
          <div>
            <p>
              <BannedText text={voiceover || "—"} />
            </p>
            {subtitle && (
              <p className={styles.subtitle}>
                字幕：
                <BannedText text={subtitle} />
              </p>
            )}
          </div>
        </td>
        <td data-label={COLUMNS.lock}>
          <p className={styles.lock}>{productLock || "商品外观 / 包装保持一致"}</p>
        </td>
        <td data-label={COLUMNS.actions}>
          <div className={styles.actions}>
            <Button
              size="sm"
              icon={<Copy />}
              onClick={() => void sellingTasks.copyShotPrompt({ index, prompt })}
            >
              提示词
            </Button>
            <GenerateShotButton
              shotTasks={sellingTasks}
              index={index}
              prompt={prompt}
              ratio="9:16"
            />
          </div>
        </td>
      </tr>
      {isUncopied && (
        <tr>
          <td colSpan={5} className={styles.uncopied}>
            <UncopiedPrompt shotTasks={sellingTasks} shot={index} />
          </td>
        </tr>
      )}
    </>
  );
}
