import { ExternalLink } from "lucide-react";
import { useState } from "react";
import { go } from "../../../shell/router.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { FormActions } from "../../../widgets/Form.tsx";
import { TextArea } from "../../../widgets/TextField.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";

export function HandoffCard({ onOpenWeb }: { onOpenWeb: (prompt: string) => void }) {
  const [prompt, setPrompt] = useState("");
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
        rows={2}
        aria-label="豆包提示词"
        placeholder="例：雨夜霓虹街头，女主撑伞回头，电影感浅景深，9:16 竖屏"
        value={prompt}
        onChange={setPrompt}
      />
      <FormActions>
        <Button
          variant="primary"
          icon={<ExternalLink />}
          disabled={!text}
          onClick={() => onOpenWeb(text)}
        >
          复制提示词并打开豆包
        </Button>
        <Button variant="quiet" onClick={go.tasks}>
          查看任务记录
        </Button>
      </FormActions>
    </TitledCard>
  );
}
