import { create, type StoreApi, type UseBoundStore } from "zustand";
import { keepTyped } from "../../stores/typed/keepTyped.ts";
import type { TextHome } from "../../widgets/textHome.ts";
import { loadProductProfile, normalizeProductProfile, type ProductProfile } from "../profile.ts";

export interface WizardState<Form> {
  /** As it was when the page was last opened. */
  profile: ProductProfile;
  form: Form;
  /** A selling point that is typed and not yet in the list. */
  pointDraft: string;
  step: number;
  /** Never falls. */
  maxReached: number;
  /** The chat session of the storyboard that has been shown: a new one brings up the last step. */
  shownBoard: string | null;
}

export interface Wizard<Form> extends TextHome {
  use: UseBoundStore<StoreApi<WizardState<Form>>>;
  patch(fields: Partial<Form>): void;
  showStep(step: number): void;
  /** Takes over what has changed in the stored profile; other edits of the form stay. */
  takeProfile(): void;
  /** Shows the last step for a storyboard that hasn't been shown yet. */
  showBoard(sessionId: string): void;
}

/**
 * What a wizard keeps until the program ends, and under `name` what was filled in for longer. `fromProfile`
 * gives the fields that the profile fills.
 */
export function newWizard<Form extends object>(
  name: string,
  form: Form,
  fromProfile: (profile: ProductProfile) => Partial<Form>,
): Wizard<Form> {
  const use = create<WizardState<Form>>(() => ({
    profile: normalizeProductProfile(null),
    form,
    pointDraft: "",
    step: 1,
    maxReached: 1,
    shownBoard: null,
  }));

  return {
    ...keepTyped(name, use, ({ form, profile, pointDraft }) => ({ form, profile, pointDraft })),
    use,
    patch: (fields) => use.setState(({ form }) => ({ form: { ...form, ...fields } })),
    showStep: (step) =>
      use.setState(({ maxReached }) => ({ step, maxReached: Math.max(step, maxReached) })),
    takeProfile() {
      const profile = loadProductProfile();
      const before = fromProfile(use.getState().profile);
      const changed = Object.entries(fromProfile(profile)).filter(
        ([name, value]) => JSON.stringify(value) !== JSON.stringify(before[name as keyof Form]),
      );
      use.setState(({ form }) => ({
        profile,
        form: { ...form, ...(Object.fromEntries(changed) as Partial<Form>) },
      }));
    },
    showBoard(sessionId) {
      if (use.getState().shownBoard === sessionId) return;
      use.setState({ shownBoard: sessionId, step: 3, maxReached: 3 });
    },
  };
}
