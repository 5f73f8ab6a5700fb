import { X } from "lucide-react";
import { useState } from "react";
import { fillVideoPlace } from "../stores/doubao/videoTasks.ts";
import { Button } from "../widgets/Button.tsx";
import { IconButton } from "../widgets/IconButton.tsx";
import { TextField } from "../widgets/TextField.tsx";
import { useFocusBeside } from "../widgets/useFocusReturn.ts";
import styles from "./VideoPlaceForm.module.css";

const TEXTS = { missing: "请粘贴视频链接或本地路径", stored: "已回填视频链接" };

/** Where the creator tells of a video that was made outside; closes once that is stored. */
export function VideoPlaceForm({ taskId, onClose }: { taskId: string; onClose: () => void }) {
  const [place, setPlace] = useState("");
  const [isSaving, setSaving] = useState(false);
  useFocusBeside();

  async function save() {
    if (isSaving) return;
    setSaving(true);
    const isStored = await fillVideoPlace(taskId, place, TEXTS);
    setSaving(false);
    if (isStored) onClose();
  }

  return (
    <form
      className={styles.form}
      onSubmit={(event) => {
        event.preventDefault();
        void save();
      }}
    >
      <TextField
        autoFocus
        aria-label="视频链接或本地路径"
        placeholder="粘贴视频链接（https://… 或本地路径）"
        value={place}
        onChange={setPlace}
        onKeyDown={(event) => event.key === "Escape" && onClose()}
      />
      <Button type="submit" busy={isSaving}>
        确定
      </Button>
      <IconButton icon={<X />} label="取消" onClick={onClose} />
    </form>
  );
}
