import { useState } from "react";
import { canvasSaver } from "../../../../canvas/canvasSaver.ts";
import {
  composeStoryboardContent,
  parseStoryboardContent,
  type Storyboard,
} from "../../../../canvas/storyboard.ts";
import { CAMERA_MOVE_TEXT, SHOT_SIZE_TEXT } from "../../../../stores/projects/projectLabels.ts";
import { Field } from "../../../../widgets/Field.tsx";
import { FormRow } from "../../../../widgets/Form.tsx";
import { Select } from "../../../../widgets/Select.tsx";
import { TextArea } from "../../../../widgets/TextField.tsx";
import styles from "./FreeNodeEditor.module.css";

/** A storyboard node's content, part by part. */
export function StoryboardFields({
  content,
  onChange,
}: {
  content: string;
  onChange: (content: string) => void;
}) {
  const stored = parseStoryboardContent(content);
  const [typed, setTyped] = useState("");
  // Stored without the blanks around it, which the next word may need.
  const description = typed.trim() === stored.description ? typed : stored.description;
  const change = (part: Partial<Storyboard>) =>
    onChange(composeStoryboardContent({ ...stored, ...part }));

  return (
    <>
      <FormRow>
        <Field label="景别">
          <Select
            value={stored.shotSize}
            options={codeOptions(SHOT_SIZE_TEXT, stored.shotSize)}
            onChange={(shotSize) => change({ shotSize })}
          />
        </Field>
        <Field label="运镜">
          <Select
            value={stored.cameraMovement}
            options={codeOptions(CAMERA_MOVE_TEXT, stored.cameraMovement)}
            onChange={(cameraMovement) => change({ cameraMovement })}
          />
        </Field>
      </FormRow>
      <Field
        className={styles.prose}
        label="画面描述"
        hint="分镜卡上显示的正文；[景别]/[运镜] 行会自动维护"
      >
        <TextArea
          savedBy={canvasSaver}
          rows={6}
          placeholder="例：雨夜，白衣少女立在剑冢中央，残剑悬浮缓缓旋转"
          value={description}
          onChange={(text) => {
            setTyped(text);
            change({ description: text });
          }}
        />
      </Field>
    </>
  );
}

/** A code that the table lacks is offered too, for it is what the node has. */
function codeOptions(table: Record<string, string>, current: string) {
  const known = Object.entries(table).map(([value, label]) => ({
    value,
    label: `${label}（${value}）`,
  }));
  return Object.hasOwn(table, current) ? known : [...known, { value: current, label: current }];
}
