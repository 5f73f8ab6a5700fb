import { create } from "zustand";
import { pictureRefusal } from "../../../../shared/mediaTypes.ts";
import { readFileAsDataUrl } from "../../browser/readFileAsDataUrl.ts";
import { useUi } from "../../stores/ui/ui.ts";
import { SELLING_PLATFORM_MAX_IMAGES } from "./request.ts";

const MOST_BYTES = 4 * 1024 * 1024;

export interface ProductImage {
  id: string;
  dataUrl: string;
}

/** The product's pictures. They never leave the window: prompts and exports tell only their number. */
export const useProductImages = create<{ images: ProductImage[] }>(() => ({ images: [] }));

/** Takes as many of the files as have room. */
export async function addProductImages(files: readonly File[]): Promise<void> {
  const { toast } = useUi.getState();
  if (files.length === 0) return;
  const free = SELLING_PLATFORM_MAX_IMAGES - useProductImages.getState().images.length;
  if (free <= 0) return toast("最多 3 张商品图，先删掉一张再加");

  async function add(file: File): Promise<void> {
    const refusal = pictureRefusal(file);
    if (refusal) return toast(refusal, "error");
    if (!file.type.startsWith("image/")) return toast(`${file.name} 不是图片文件`, "error");
    if (file.size > MOST_BYTES) return toast(`${file.name} 超过 4MB，请压缩后再上传`, "error");
    const dataUrl = await readFileAsDataUrl(file).catch(() => null);
    if (dataUrl === null) return toast(`${file.name} 读取失败`, "error");
    if (dataUrl) put({ id: crypto.randomUUID(), dataUrl });
  }
  await Promise.all(files.slice(0, free).map(add));
}

/** Another pick may have filled the places meanwhile. */
function put(image: ProductImage): void {
  useProductImages.setState(({ images }) => ({
    images: [...images, image].slice(0, SELLING_PLATFORM_MAX_IMAGES),
  }));
}

export function removeProductImage(id: string): void {
  useProductImages.setState(({ images }) => ({
    images: images.filter((image) => image.id !== id),
  }));
}
