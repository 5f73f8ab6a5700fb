import { Plus } from "lucide-react";
import { useId, useState } from "react";
import { messageOf } from "../../../../shared/messageOf.ts";
import { api } from "../../api/bridge.ts";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { typedForm } from "../../stores/typed/typedForm.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { Button } from "../../widgets/Button.tsx";
import { Field } from "../../widgets/Field.tsx";
import { Form, FormRow } from "../../widgets/Form.tsx";
import { goOnByEnter } from "../../widgets/goOnByEnter.ts";
import { Modal } from "../../widgets/Modal.tsx";
import { Note } from "../../widgets/Note.tsx";
import { TextArea, TextField } from "../../widgets/TextField.tsx";
import { clampInt } from "./clampInt.ts";
import styles from "./NewNovelDialog.module.css";

const typedNovel = typedForm("newNovel", {
  title: "",
  premise: "",
  volumes: "3",
  chapters: "20",
  words: "2500",
});

export function NewNovelDialog({ onClose }: { onClose: () => void }) {
  const { title, premise, volumes, chapters, words } = typedNovel.use();
  const { change } = typedNovel;
  const [busy, setBusy] = useState(false);
  const formId = useId();
  const toast = useToast();

  async function createNovel() {
    if (!title.trim()) {
      toast("请先填写书名", "error");
      return;
    }
    setBusy(true);
    try {
      const project = await api.projects.create({
        kind: "novel",
        title: title.trim(),
        premise: premise.trim(),
        target: {
          volumes: clampInt(volumes, 1, 50, 3),
          chaptersPerVolume: clampInt(chapters, 1, 200, 20),
          wordsPerChapter: clampInt(words, 0, 20_000, 2500),
        },
      });
      typedNovel.clear();
      onClose();
      toast(`《${project.title}》已创建，正在进入工坊`, "success");
      void useProjects.getState().loadBriefs();
      go.workbench(project.id);
    } catch (error) {
      toast(messageOf(error, "创建失败，请重试"), "error");
    } finally {
      setBusy(false);
    }
  }

  return (
    <Modal
      open
      title="新建小说"
      onClose={() => {
        if (!busy) onClose();
      }}
      footer={
        <>
          <Button
            disabled={busy}
            onClick={() => {
              typedNovel.clear();
              onClose();
            }}
          >
            取消
          </Button>
          <Button
            variant="primary"
            icon={<Plus />}
            busy={busy}
            busyText="创建中…"
            type="submit"
            form={formId}
          >
            创建并进入工坊
          </Button>
        </>
      }
    >
      <Form id={formId} onSubmit={createNovel}>
        <Field label="书名">
          <TextField
            value={title}
            maxLength={60}
            placeholder="例如：玄天觉醒"
            onKeyDown={goOnByEnter}
            onChange={(title) => change({ title })}
          />
        </Field>
        <Field label="一句话设定" hint="会写入作品设定，工坊与生成流水线都会读它。">
          <TextArea
            savedBy={typedNovel}
            value={premise}
            placeholder="用一句话说清主角、处境与最大冲突，例如：被除名的私生子在父亲葬礼上归来，用一场继承战掀翻整个家族。"
            onChange={(premise) => change({ premise })}
          />
        </Field>
        <FormRow className={styles.sizes}>
          <Field label="卷数">
            <TextField
              type="number"
              min={1}
              max={50}
              value={volumes}
              onChange={(volumes) => change({ volumes })}
            />
          </Field>
          <Field label="每卷章数">
            <TextField
              type="number"
              min={1}
              max={200}
              value={chapters}
              onChange={(chapters) => change({ chapters })}
            />
          </Field>
          <Field label="单章字数">
            <TextField
              type="number"
              min={0}
              max={20_000}
              step={100}
              value={words}
              onChange={(words) => change({ words })}
            />
          </Field>
        </FormRow>
        <Note>
          创建后会先落一卷骨架（3 章示例），到「{PAGE_LABEL.outlinePlan}
          」生成全书大纲即可展开完整卷章结构。
        </Note>
      </Form>
    </Modal>
  );
}
