import { useState } from "react";
import { messageOf } from "../../../../shared/messageOf.ts";
import type { ProjectKind, ProjectTarget } from "../../../../shared/types/project.ts";
import { typedForm } from "../../stores/typed/typedForm.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { Button } from "../../widgets/Button.tsx";
import { Field } from "../../widgets/Field.tsx";
import { Form } from "../../widgets/Form.tsx";
import { goOnByEnter } from "../../widgets/goOnByEnter.ts";
import { Modal } from "../../widgets/Modal.tsx";
import { Note } from "../../widgets/Note.tsx";
import { Select } from "../../widgets/Select.tsx";
import { TextArea, TextField } from "../../widgets/TextField.tsx";
import { useComicStudio } from "./comicStudio.ts";

export type DramaKind = Exclude<ProjectKind, "novel">;

interface DramaMeta {
  title: string;
  option: string;
  example: string;
  target: ProjectTarget;
}

const DRAMAS: Record<DramaKind, DramaMeta> = {
  short_drama: {
    title: "新建短剧",
    option: "短剧（竖屏 · 集 → 场 → 镜头）",
    example: "如：逆袭之巅",
    target: { volumes: 1, chaptersPerVolume: 24, wordsPerChapter: 0, episodeMinutes: 2 },
  },
  comic_drama: {
    title: "新建漫剧",
    option: "漫剧（话 → 场 → 分格）",
    example: "如：雪落长安",
    target: { volumes: 1, chaptersPerVolume: 12, wordsPerChapter: 0, episodeMinutes: 1.5 },
  },
};

const KIND_OPTIONS = (["short_drama", "comic_drama"] as const).map((value) => ({
  value,
  label: DRAMAS[value].option,
}));

const typedDrama = typedForm("newDrama", { title: "", premise: "" });

export function CreateDramaDialog({
  firstKind,
  onClose,
}: {
  firstKind: DramaKind;
  onClose: () => void;
}) {
  const toast = useToast();
  const createWork = useComicStudio((studio) => studio.createWork);
  const [kind, setKind] = useState(firstKind);
  const { title, premise } = typedDrama.use();
  const [busy, setBusy] = useState(false);
  const drama = DRAMAS[kind];

  async function submitCreate() {
    if (busy) return;
    if (!title.trim()) {
      toast("请填写作品名", "error");
      return;
    }
    setBusy(true);
    try {
      const init = { kind, title: title.trim(), premise: premise.trim(), target: drama.target };
      const project = await createWork(init);
      typedDrama.clear();
      onClose();
      toast(`已创建《${project.title}》，从「剧本」开始吧`, "success");
    } catch (error) {
      toast(messageOf(error, "创建失败"), "error");
      setBusy(false);
    }
  }

  return (
    <Modal
      open
      width="narrow"
      onClose={onClose}
      title={drama.title}
      footer={
        <>
          <Button
            onClick={() => {
              typedDrama.clear();
              onClose();
            }}
          >
            取消
          </Button>
          <Button variant="primary" busy={busy} onClick={() => void submitCreate()}>
            创建并开始
          </Button>
        </>
      }
    >
      <Form onSubmit={() => void submitCreate()}>
        <Field label="作品名 *">
          <TextField
            placeholder={drama.example}
            value={title}
            onKeyDown={goOnByEnter}
            onChange={(title) => typedDrama.change({ title })}
          />
        </Field>
        <Field label="一句话故事">
          <TextArea
            placeholder="落魄千金在婚礼现场被退婚，三年布局一夕收网…"
            savedBy={typedDrama}
            value={premise}
            onChange={(premise) => typedDrama.change({ premise })}
          />
        </Field>
        <Field label="体裁">
          <Select options={KIND_OPTIONS} value={kind} onChange={setKind} />
        </Field>
        <Note>创建后会生成 3 个空白集，可在「剧本解析」逐集填充或上传整本剧本。</Note>
      </Form>
    </Modal>
  );
}
