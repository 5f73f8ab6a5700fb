import { Info } from "lucide-react";
import { Form } from "../../../widgets/Form.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { SwitchRow } from "../../../widgets/SwitchRow.tsx";
import { SettingSlider } from "../SettingSlider.tsx";
import { MAX_TOKENS, TEMPERATURE } from "../sliderRanges.ts";
import type { PanelProps } from "./ConfigStep.tsx";
import styles from "./RequestPanel.module.css";
import { ReservedList } from "./ReservedList.tsx";

export function RequestPanel({ form, onChange }: PanelProps) {
  return (
    <Form>
      <Note icon={<Info aria-hidden />}>
        以下为全局生成偏好（所有渠道共用），保存渠道时一并写入设置。
      </Note>
      <SwitchRow
        label="流式输出"
        hint="逐字渲染回复；关闭后一次性返回完整结果。"
        checked={form.streaming}
        onChange={(streaming) => onChange({ streaming })}
      />
      <SettingSlider
        label="温度（创造性）"
        name="温度"
        hint={
          <span className={styles.scale}>
            <span>0 · 精确</span>
            <span>2 · 狂放</span>
          </span>
        }
        {...TEMPERATURE}
        value={form.temperature}
        onChange={(temperature) => onChange({ temperature })}
      />
      <SettingSlider
        label="maxTokens（单次输出上限）"
        name="maxTokens"
        {...MAX_TOKENS}
        value={form.maxTokens}
        onChange={(maxTokens) => onChange({ maxTokens })}
      />
      <Note>
        模型开始回复前最多等 10 分钟；限流（429）与 5xx 自动指数退避重试 3 次，主进程统一处理。
      </Note>
      <ReservedList
        title="预留：高级请求参数"
        items={["自定义请求头（Headers）", "JSON 输出模式", "HTTP 代理地址", "并行度与限流"]}
      />
    </Form>
  );
}
