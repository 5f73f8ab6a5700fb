import { Trash2 } from "lucide-react";
import { useState } from "react";
import { ModelSelectView } from "../pickers/ModelSelectView.tsx";
import { ProjectChooserView } from "../pickers/ProjectChooserView.tsx";
import { Button } from "../widgets/Button.tsx";
import { ConfirmDialog } from "../widgets/ConfirmDialog.tsx";
import { Drawer } from "../widgets/Drawer.tsx";
import { Field } from "../widgets/Field.tsx";
import { Menu, MenuItem, MenuSeparator } from "../widgets/Menu.tsx";
import { Modal } from "../widgets/Modal.tsx";
import { TextArea, TextField } from "../widgets/TextField.tsx";
import { ToastList } from "../widgets/ToastList.tsx";
import { BRIEFS, CATALOG } from "./fixtures.ts";
import { Section } from "./Section.tsx";

type Dialog = "form" | "locked" | "confirm" | "failing" | "drawer";

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

async function fail() {
  await wait(100);
  throw new Error("删除失败，请重试");
}

export function Overlays() {
  const [dialogs, setDialogs] = useState<Dialog[]>([]);
  const [text, setText] = useState("");
  const [model, setModel] = useState("lantern-mini");
  const [menuAnchor, setMenuAnchor] = useState<Element | null>(null);
  const open = (dialog: Dialog) => setDialogs([...dialogs, dialog]);
  // New at every draw, as the pages pass it.
  const close = () => setDialogs(dialogs.slice(0, -1));

  const modelSelect = (
    <ModelSelectView
      capability={["video", "text"]}
      current={model}
      catalog={CATALOG}
      loading={false}
      priceLabel={() => "¥0.50 / 1M tokens"}
      onChange={setModel}
    />
  );

  return (
    <>
      <Section title="Modal · Drawer · ConfirmDialog · Menu">
        <Button onClick={() => open("form")}>表单对话框</Button>
        <Button onClick={() => open("locked")}>没有输入框的对话框</Button>
        <Button onClick={() => open("drawer")}>抽屉</Button>
        <Button variant="danger" onClick={() => open("confirm")}>
          删除作品
        </Button>
        <Button variant="danger" onClick={() => open("failing")}>
          删不掉的作品
        </Button>
        <Button onClick={(event) => setMenuAnchor(event.currentTarget)}>菜单</Button>
        <Menu anchor={menuAnchor} onClose={() => setMenuAnchor(null)} label="章节操作">
          <MenuItem onClick={() => setMenuAnchor(null)}>在编辑器中打开</MenuItem>
          <MenuSeparator />
          <MenuItem
            danger
            icon={<Trash2 />}
            onClick={() => {
              setMenuAnchor(null);
              open("confirm");
            }}
          >
            删除章节
          </MenuItem>
        </Menu>
      </Section>
      <Section title="ModelSelect">
        {modelSelect}
        <ModelSelectView
          capability="audio"
          current=""
          catalog={CATALOG}
          loading={false}
          priceLabel={() => ""}
          onChange={setModel}
          size="sm"
        />
      </Section>
      <Section title="ProjectChooser">
        {[BRIEFS, []].map((briefs) => (
          <div key={briefs.length} style={{ width: "100%", height: 340 }}>
            <ProjectChooserView
              title="文档与分屏"
              desc="工作区文件树、多标签与左右分屏：故事、角色设定、大纲与分镜稿一处管理。"
              briefs={briefs}
              state="shown"
              onRetry={() => {}}
              onPick={() => {}}
              onCreate={() => {}}
            />
          </div>
        ))}
      </Section>

      <Modal
        open={dialogs.includes("form")}
        onClose={close}
        title="新建作品"
        footer={
          <>
            <Button onClick={close}>取消</Button>
            <Button variant="primary">下一步</Button>
          </>
        }
      >
        <div style={{ display: "grid", gap: 16 }}>
          <Field label="体裁">
            <TextField value="长篇小说" onChange={setText} disabled />
          </Field>
          <Field label="一句话设定">
            <TextArea savedBy="nobody" value={text} onChange={setText} />
          </Field>
          <Field label="模型">{modelSelect}</Field>
        </div>
      </Modal>
      <Modal
        open={dialogs.includes("locked")}
        onClose={close}
        title="更新说明"
        maskClosable={false}
      >
        <Button>了解更多</Button>
      </Modal>
      <Drawer
        open={dialogs.includes("drawer")}
        onClose={close}
        title="沈砚"
        footer={<Button onClick={() => open("confirm")}>删除角色</Button>}
      >
        守灯人之子，寡言，右手有旧伤。
      </Drawer>
      <ConfirmDialog
        open={dialogs.includes("confirm")}
        onClose={close}
        title="删除作品"
        desc={
          <>
            即将删除作品 <b>《长夜灯塔》</b> 及其全部卷章。此操作不可撤销。
          </>
        }
        dangerText="永久删除"
        onConfirm={() => wait(800)}
      />
      <ConfirmDialog
        open={dialogs.includes("failing")}
        onClose={close}
        title="删除作品"
        desc="这一次删除会失败，对话框留着。"
        onConfirm={fail}
      />
      <ToastList
        toasts={[
          { id: "1", kind: "success", text: "章节已保存" },
          { id: "2", kind: "error", text: "导出失败" },
          { id: "3", kind: "info", text: "已切换模型：lantern-mini" },
        ]}
      />
    </>
  );
}
