import { ImagePlus, X } from "lucide-react";
import { useRef } from "react";
import { pictureAt } from "../../../api/bridge.ts";
import { IconButton } from "../../../widgets/IconButton.tsx";
import { Spinner } from "../../../widgets/Spinner.tsx";
import styles from "./DraftPictures.module.css";
import { MAX_IMAGES, onPickImages } from "./pictures.ts";
import { patchForm, useDraftEditor } from "./useDraftEditor.ts";

export function DraftPictures({ images }: { images: readonly string[] }) {
  const isReading = useDraftEditor((editor) => editor.reading !== null);
  const picker = useRef<HTMLInputElement>(null);
  return (
    <fieldset className={styles.pictures}>
      <legend>配图（最多 9 张，仅本地保存）</legend>
      <div className={styles.grid}>
        {images.map((image, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same picture may be there twice
          <div key={place} className={styles.picture}>
            <img src={pictureAt(image)} alt={`配图 ${place + 1}`} />
            <IconButton
              size="sm"
              icon={<X />}
              label={`移除配图 ${place + 1}`}
              onClick={() => patchForm({ images: images.filter((_, other) => other !== place) })}
            />
          </div>
        ))}
        {images.length < MAX_IMAGES && (
          <button
            type="button"
            className={styles.add}
            disabled={isReading}
            onClick={() => picker.current?.click()}
          >
            {isReading ? <Spinner /> : <ImagePlus aria-hidden />}
            添加图片
            <small>≤2MB</small>
          </button>
        )}
      </div>
      <input
        ref={picker}
        type="file"
        accept="image/*"
        multiple
        hidden
        aria-label="选择配图"
        onChange={({ target }) => {
          const files = [...(target.files ?? [])];
          // The same picture may be chosen again.
          target.value = "";
          void onPickImages(files);
        }}
      />
    </fieldset>
  );
}
