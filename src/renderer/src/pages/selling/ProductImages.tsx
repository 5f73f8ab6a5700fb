import { ImagePlus, Upload, X } from "lucide-react";
import { useRef } from "react";
import { ChoiceRow } from "../../widgets/ChoiceRow.tsx";
import { IconButton } from "../../widgets/IconButton.tsx";
import { Note } from "../../widgets/Note.tsx";
import styles from "./ProductImages.module.css";
import { addProductImages, removeProductImage, useProductImages } from "./productImages.ts";
import { SELLING_PLATFORM_MAX_IMAGES as MAX_IMAGES } from "./request.ts";

export function ProductImages() {
  const { images } = useProductImages();
  const picker = useRef<HTMLInputElement>(null);
  return (
    <ChoiceRow label={`商品图（本机预览，≤ ${MAX_IMAGES} 张，不上传）`}>
      {images.map(({ id, dataUrl }, place) => (
        <span key={id} className={styles.image}>
          <img src={dataUrl} alt={`商品图 ${place + 1}`} />
          <IconButton
            size="sm"
            icon={<X />}
            label={`删除商品图 ${place + 1}`}
            onClick={() => removeProductImage(id)}
          />
        </span>
      ))}
      {images.length < MAX_IMAGES && (
        <button type="button" className={styles.add} onClick={() => picker.current?.click()}>
          <ImagePlus aria-hidden />
          <span>添加商品图</span>
          <span>
            {images.length}/{MAX_IMAGES}
          </span>
        </button>
      )}
      <input
        ref={picker}
        type="file"
        accept="image/*"
        multiple
        hidden
        aria-label="选择商品图"
        onChange={(event) => {
          const files = [...(event.target.files ?? [])];
          // The same picture may be chosen again.
          event.target.value = "";
          void addProductImages(files);
        }}
      />
      <Note icon={<Upload aria-hidden />}>
        dataURL 仅存在本页内存，刷新会丢失；生成时提示词会写明「商品锁定」，网页端再手动上传原图。
      </Note>
    </ChoiceRow>
  );
}
