import { useEffect } from "react";
import { create } from "zustand";
import { goOnToNextProduct } from "../../product/currentProduct.ts";
import {
  loadProductProfile,
  normalizeProductProfile,
  type ProductProfile,
  saveProductProfile,
} from "../../product/profile.ts";
import { withTypedPoint } from "../../product/typedPoint.ts";
import { guardRoute } from "../../shell/router.ts";
import { saveBeforeLeaving } from "../../stores/projects/leaving.ts";
import { saveTyped, WRITE_DELAY_MS } from "../../stores/typed/saveTyped.ts";
import { useUi } from "../../stores/ui/ui.ts";

interface ProfileForm {
  /** As typed. */
  profile: ProductProfile;
  /** A selling point that is typed and not yet in the list; it waits while another page is shown. */
  pointDraft: string;
  isChanged: boolean;
  /** Storage refused it. */
  hasFailed: boolean;
}

const storedForm = () => ({
  profile: loadProductProfile(),
  isChanged: false,
  hasFailed: false,
});

export const useProfileForm = create<ProfileForm>(() => ({ ...storedForm(), pointDraft: "" }));

export const typedProfile = saveTyped("productPoint", useProfileForm, ({ pointDraft }) =>
  pointDraft ? { pointDraft } : {},
);

export function changeProfile(fields: Partial<ProductProfile>): void {
  useProfileForm.setState(({ profile }) => ({
    profile: { ...profile, ...fields },
    isChanged: true,
  }));
  timer ??= setTimeout(storeTyped, WRITE_DELAY_MS);
}

/** The fields stay as typed: the creator may be in the middle of one. */
function storeTyped(): void {
  clearTimeout(timer);
  timer = undefined;
  const { profile, isChanged } = useProfileForm.getState();
  if (isChanged) useProfileForm.setState({ hasFailed: store(profile) === null });
}

let timer: ReturnType<typeof setTimeout> | undefined;

/** Answers what is stored now, or null where storage refuses. */
function store(profile: ProductProfile): ProductProfile | null {
  const saved = saveProductProfile(profile);
  return loadProductProfile().updatedAt === saved.updatedAt ? saved : null;
}

/** For a creator who is done with the profile: the point that is typed belongs to it. */
export function finishProfile(): boolean {
  const { profile, pointDraft } = useProfileForm.getState();
  const { points, draft } = withTypedPoint({ points: profile.sellingPoints, draft: pointDraft });
  if (points !== profile.sellingPoints) changeProfile({ sellingPoints: points });
  useProfileForm.setState({ pointDraft: draft });
  return saveProfileForm();
}

export function beginNextProduct(): void {
  changeProfile(normalizeProductProfile(null));
  useProfileForm.setState({ pointDraft: "" });
  if (saveProfileForm()) goOnToNextProduct();
}

/** Answers whether the profile is stored; when it isn't, the creator has been told. */
export function saveProfileForm(): boolean {
  const saved = store(useProfileForm.getState().profile);
  if (saved) {
    useProfileForm.setState({ profile: saved, isChanged: false, hasFailed: false });
  } else {
    useProfileForm.setState({ hasFailed: true });
    useUi.getState().toast("产品档案没有保存：本机存储已满或不可用", "error");
  }
  return saved !== null;
}

/** Nobody leaves the page, and no window closes, with a profile that is only here. */
export function useProfileGuard(): void {
  useEffect(() => {
    const form = useProfileForm.getState;
    useProfileForm.setState(storedForm());
    const release = guardRoute(({ page }) => {
      if (page === "product" || !form().isChanged || saveProfileForm()) return true;
      return Promise.resolve("#/product");
    });
    const forget = saveBeforeLeaving({
      flush: async () => storeTyped(),
      hasFailed: () => form().isChanged && form().hasFailed,
    });
    return () => {
      release();
      forget();
    };
  }, []);
}
