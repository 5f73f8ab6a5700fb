/*
 * Lays out the basic controls in their variants, grouped by section, so that their looks can be
 * compared and their handling tried. Fields, sliders, switches and tabs are controlled: each takes
 * its value from state in this component and hands changes back to a setter. Buttons and chips
 * have no handlers and only show fixed states such as busy, pressed or disabled. Nothing is saved,
 * so a remount brings back the starting values.
 */
import { ArrowRight, Download, Plus, RotateCw, Save, Trash2 } from "lucide-react";
import { useState } from "react";
import { CHAPTER_STATUS_TEXT } from "../stores/projects/projectLabels.ts";
import { Button } from "../widgets/Button.tsx";
import { Chip } from "../widgets/Chip.tsx";
import { Field } from "../widgets/Field.tsx";
import { IconButton } from "../widgets/IconButton.tsx";
import { PasswordInput } from "../widgets/PasswordInput.tsx";
import { SegmentedControl } from "../widgets/SegmentedControl.tsx";
import { Select } from "../widgets/Select.tsx";
import { Slider } from "../widgets/Slider.tsx";
import { Tabs } from "../widgets/Tabs.tsx";
import { TextArea, TextField } from "../widgets/TextField.tsx";
import { Checkbox, Switch } from "../widgets/Toggle.tsx";
import { Section } from "./Section.tsx";

/**
 * Turns the table of status texts into options, key as value and text as label, so a status added
 * there appears here without a change.
 */
const STATUSES = Object.entries(CHAPTER_STATUS_TEXT).map(([value, label]) => ({ value, label }));
/**
 * The ratio is its own label; the value held in state must match one of these strings exactly to
 * be the chosen segment.
 */
const RATIOS = ["1:1", "16:9", "9:16"].map((value) => ({ value, label: value }));

export function Controls() {
  // Typing in the title field changes this. The disabled field is given the same setter only to
  // complete its props, and shows a fixed text instead.
  const [text, setText] = useState("长夜灯塔");
  // Starts empty so that the placeholder is visible.
  const [premise, setPremise] = useState("");
  // The error beside this field is fixed and stays whatever is typed, since no check is made.
  const [secret, setSecret] = useState("example-key");
  // Holds an option's value, a key of the status table, and not the label on screen.
  const [status, setStatus] = useState("drafted");
  // Shown with toFixed(1), because steps of 0.1 are not exact in binary: 0.1 + 0.2 gives
  // 0.30000000000000004, which would spill into the label.
  const [temperature, setTemperature] = useState(0.8);
  const [ratio, setRatio] = useState("16:9");
  // Holds a tab's id. The page has no panels, so a change moves only the selection.
  const [tab, setTab] = useState("text");
  // Shared by two switches and a checkbox, which therefore move together. The second switch shows
  // the opposite and negates the value on its way back: turning it on passes true, stores false,
  // and so turns the other two off. The disabled checkbox is fixed at unchecked.
  const [isOn, setIsOn] = useState(true);

  // Busy and disabled are set by hand here, so both can be seen side by side without any work
  // running. The fixed width of 300 keeps the three columns of fields alike, whatever their
  // contents.
  return (
    <>
      <Section title="Button">
        <Button variant="primary" icon={<Save />}>
          保存
        </Button>
        <Button variant="primary" busy busyText="保存中">
          保存
        </Button>
        <Button variant="primary" disabled>
          保存
        </Button>
        <Button icon={<Download />}>导出</Button>
        <Button busy busyText="导出中">
          导出
        </Button>
        <Button disabled>导出</Button>
        <Button variant="quiet" endIcon={<ArrowRight />}>
          全部作品
        </Button>
        <Button variant="quiet-danger">取消</Button>
        <Button variant="danger" icon={<Trash2 />}>
          永久删除
        </Button>
        <Button size="sm" icon={<RotateCw />}>
          刷新
        </Button>
        <Button size="sm" variant="primary">
          生成
        </Button>
      </Section>
      <Section title="IconButton">
        <IconButton icon={<Plus />} label="新建会话" />
        <IconButton icon={<RotateCw />} label="刷新" pressed />
        <IconButton icon={<RotateCw />} label="刷新中" busy />
        <IconButton icon={<Trash2 />} label="删除作品" tone="danger" />
        <IconButton icon={<Trash2 />} label="删除章节" tone="danger" size="sm" disabled />
      </Section>
      <Section title="Chip">
        <Chip pressed count={12}>
          全部
        </Chip>
        <Chip pressed={false} count={3}>
          对话任务
        </Chip>
        <Chip icon={<ArrowRight />}>技能商店</Chip>
        <Chip disabled>写入现有作品</Chip>
      </Section>
      <Section title="Field">
        <div style={{ width: 300, display: "grid", gap: 16 }}>
          <Field label="作品标题">
            <TextField value={text} onChange={setText} placeholder="如：玄天觉醒" />
          </Field>
          <Field label="一句话设定" hint="这句话会成为角色卡、世界观、大纲生成的共同锚点。">
            <TextArea
              savedBy="nobody"
              value={premise}
              onChange={setPremise}
              placeholder="主角是谁？处境如何？"
            />
          </Field>
        </div>
        <div style={{ width: 300, display: "grid", gap: 16 }}>
          <Field label="API Key" error="密钥无效，请检查后重试。">
            <PasswordInput value={secret} onChange={setSecret} />
          </Field>
          <Field label="章节状态">
            <Select value={status} options={STATUSES} onChange={setStatus} />
          </Field>
          <TextField value="不可编辑" onChange={setText} disabled aria-label="不可编辑" />
        </div>
        <div style={{ width: 300, display: "grid", gap: 16 }}>
          <Field label="温度" aside={temperature.toFixed(1)}>
            <Slider value={temperature} min={0} max={2} step={0.1} onChange={setTemperature} />
          </Field>
          <Field label="比例">
            <SegmentedControl segments={RATIOS} value={ratio} onChange={setRatio} />
          </Field>
          <Switch checked={isOn} onChange={setIsOn}>
            流式输出
          </Switch>
          <Switch checked={!isOn} onChange={(value) => setIsOn(!value)}>
            关闭时
          </Switch>
          <Checkbox checked={isOn} onChange={setIsOn}>
            记住我
          </Checkbox>
          <Checkbox checked={false} onChange={setIsOn} disabled>
            不可选
          </Checkbox>
        </div>
      </Section>
      <Section title="Tabs">
        <Tabs
          label="视图"
          tabs={[
            { id: "text", label: "脚本正文" },
            { id: "scenes", label: "场镜结构" },
            { id: "canvas", label: "创作画布", disabled: true },
          ]}
          value={tab}
          onChange={setTab}
        />
      </Section>
    </>
  );
}
