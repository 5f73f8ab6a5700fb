import { Check, Copy, Link } from "lucide-react";
import { BannedText } from "../../product/BannedText.tsx";
import { SHOWN_SHOT_SECONDS } from "../../product/shotPrompt.ts";
import { GenerateShotButton } from "../../product/shotTasks/GenerateShotButton.tsx";
import { TaskBadge } from "../../product/shotTasks/ShotTaskPanel.tsx";
import { type TaskOwner, taskOfShot } from "../../product/shotTasks/taskFacts.ts";
import { UncopiedPrompt } from "../../product/shotTasks/UncopiedPrompt.tsx";
import { useVideoTasks } from "../../stores/doubao/videoTasks.ts";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { useMoment } from "../../widgets/useMoment.ts";
import { promoShotPrompt } from "./promoShotPrompt.ts";
import { promoTasks } from "./promoWizard.ts";
import type { PromoRequest } from "./request.ts";
import styles from "./ShotCard.module.css";
import type { PromoShot } from "./storyboard.ts";
import { TextBlock } from "./TextBlock.tsx";

const COPIED_MS = 1600;

interface ShotCardProps {
  shot: PromoShot;
  request: PromoRequest;
  owner: TaskOwner;
}

export function ShotCard({ shot, request, owner }: ShotCardProps) {
  const { index, time, visual, copy, transition, sound } = shot;
  const task = useVideoTasks(({ tasks }) => taskOfShot(tasks, promoTasks.prefix, index, owner));
  const [isCopied, setIsCopied] = useMoment(COPIED_MS);
  const prompt = promoShotPrompt(request, shot, SHOWN_SHOT_SECONDS);
  return (
    <li>
      <Card className={styles.shot}>
        <header className={styles.head}>
          <h3>镜头 {index}</h3>
          <span>{time || "时长待定"}</span>
          {task && <TaskBadge task={task} />}
        </header>
        <p className={styles.visual}>{visual || "（画面待补全）"}</p>
        {(copy || transition || sound) && (
          <p className={styles.details}>
            {copy && (
              <span>
                文案：
                <BannedText text={copy} />
              </span>
            )}
            {transition && <span>转场：{transition}</span>}
            {sound && <span>声音：{sound}</span>}
          </p>
        )}
        <div className={styles.foot}>
          <details className={styles.prompt}>
            <summary>
              <Link aria-hidden /> 查看完整提示词
            </summary>
            <TextBlock text={prompt} />
          </details>
          <div className={styles.actions}>
            <Button
              size="sm"
              icon={isCopied ? <Check /> : <Copy />}
              onClick={async () => setIsCopied(await promoTasks.copyShotPrompt({ index, prompt }))}
            >
              {isCopied ? "已复制" : "复制提示词"}
            </Button>
            <GenerateShotButton
              shotTasks={promoTasks}
              index={index}
              prompt={prompt}
              ratio={request.ratio}
              label={task ? "再生成一条" : "生成视频"}
            />
          </div>
        </div>
        <UncopiedPrompt shotTasks={promoTasks} shot={index} />
      </Card>
    </li>
  );
}
