import { create, type StoreApi, type UseBoundStore } from "zustand";
import { keepTyped } from "../../stores/typed/keepTyped.ts";
import { leaveRun, promptRun } from "../../studio/promptRun.ts";
import type { TextHome } from "../../widgets/textHome.ts";
import { loadProductProfile, normalizeProductProfile, type ProductProfile } from "../profile.ts";

export interface WizardState<Form> {
  /** As it was when the page was last opened. */
  profile: ProductProfile;
  /** The name that the profile had last; one that was cleared meanwhile doesn't count. */
  product: string;
  /** ISO time: what was made earlier belongs to another product. */
  begunAt: string;
  form: Form;
  /** A selling point that is typed and not yet in the list. */
  pointDraft: string;
  step: number;
  /** Falls only with what had been reached. */
  maxReached: number;
  /** The chat session of the storyboard that has been shown: a new one brings up the last step. */
  shownBoard: string | null;
}

/** The prompt runs whose replies the second and the third step show. */
export type WizardRuns = readonly [writing: string, board: string];

export interface Wizard<Form> extends TextHome {
  use: UseBoundStore<StoreApi<WizardState<Form>>>;
  runs: WizardRuns;
  patch(fields: Partial<Form>): void;
  showStep(step: number): void;
  /**
   * For a page that opens. Takes over what has changed in the stored profile; other edits of the form
   * stay. Another product begins at the first step, with nothing of the one before.
   */
  open(): void;
  /** Shows the last step for a storyboard that hasn't been shown yet. */
  showBoard(sessionId: string): void;
}

interface WizardPlan<Form> {
  /** What it keeps is kept under this name, after a restart too. */
  name: string;
  runs: WizardRuns;
  form: Form;
  /** The fields that the profile fills. */
  fromProfile: (profile: ProductProfile) => Partial<Form>;
  /** Drops what else belongs to a product. */
  leaveProduct?: () => void;
}

export function newWizard<Form extends { productName: string }>({
  name,
  runs,
  form: emptyForm,
  fromProfile,
  leaveProduct,
}: WizardPlan<Form>): Wizard<Form> {
  const begin = (): WizardState<Form> => ({
    profile: normalizeProductProfile(null),
    product: "",
    begunAt: new Date().toISOString(),
    form: emptyForm,
    pointDraft: "",
    step: 1,
    maxReached: 1,
    shownBoard: null,
  });
  const use = create(begin);

  function isAnother(name: string): boolean {
    const { product, form } = use.getState();
    const known = [product, form.productName.trim()].filter(Boolean);
    return name !== "" && known.length > 0 && !known.includes(name);
  }

  /** A run that the last end of the program broke off has left its step empty. */
  function lastStep(): number {
    return 2 + runs.findLastIndex((run) => promptRun(run).state.getState().status !== "idle");
  }

  return {
    ...keepTyped(name, use, (state) => state),
    use,
    runs,
    patch: (fields) => use.setState(({ form }) => ({ form: { ...form, ...fields } })),
    showStep: (step) =>
      use.setState(({ maxReached }) => ({ step, maxReached: Math.max(step, maxReached) })),
    open() {
      const profile = loadProductProfile();
      if (isAnother(profile.name)) {
        for (const run of runs) leaveRun(run);
        leaveProduct?.();
        use.setState(begin());
      }
      const before = fromProfile(use.getState().profile);
      const changed = Object.entries(fromProfile(profile)).filter(
        ([name, value]) => JSON.stringify(value) !== JSON.stringify(before[name as keyof Form]),
      );
      use.setState(({ form, product, step, maxReached }) => ({
        profile,
        product: profile.name || product,
        form: { ...form, ...(Object.fromEntries(changed) as Partial<Form>) },
        step: Math.min(step, lastStep()),
        maxReached: Math.min(maxReached, lastStep()),
      }));
    },
    showBoard(sessionId) {
      // A page that opens for another product still tells of the last one's.
      const isOwn = promptRun(runs[1]).state.getState().reply?.sessionId === sessionId;
      if (!isOwn || use.getState().shownBoard === sessionId) return;
      use.setState({ shownBoard: sessionId, step: 3, maxReached: 3 });
    },
  };
}
