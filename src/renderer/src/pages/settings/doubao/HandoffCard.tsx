import { ExternalLink } from "lucide-react";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { go } from "../../../shell/router.ts";
import { typedForm } from "../../../stores/typed/typedForm.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { FormActions } from "../../../widgets/Form.tsx";
import { TextArea } from "../../../widgets/TextField.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import { unfilled } from "../../../widgets/unfilled.ts";

const typedHandoff = typedForm("doubaoHandoff", { prompt: "" });

export function HandoffCard({ onOpenWeb }: { onOpenWeb: (prompt: string) => void }) {
  const { prompt } = typedHandoff.use();
  const text = prompt.trim();
  return (
    <TitledCard
      title={
        <Badge soft tone="gold">
          网页接管
        </Badge>
      }
      desc="写一句画面描述 → 打开豆包网页时自动复制到剪贴板，粘贴即可生成"
    >
      <TextArea
        savedBy={typedHandoff}
        rows={2}
        aria-label="豆包提示词"
        placeholder="例：雨夜霓虹街头，女主撑伞回头，电影感浅景深，9:16 竖屏"
        value={prompt}
        onChange={(prompt) => typedHandoff.change({ prompt })}
      />
      <FormActions>
        <Button
          variant="primary"
          icon={<ExternalLink />}
          missing={unfilled({ 画面描述: text })}
          onClick={() => onOpenWeb(text)}
        >
          复制提示词并打开豆包
        </Button>
        <Button variant="quiet" onClick={go.tasks}>
          查看{PAGE_LABEL.tasks}
        </Button>
      </FormActions>
    </TitledCard>
  );
}
