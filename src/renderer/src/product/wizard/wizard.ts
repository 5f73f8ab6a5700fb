import { create, type StoreApi, type UseBoundStore } from "zustand";
import { isSame } from "../../../../shared/isSame.ts";
import { keepTyped } from "../../stores/typed/keepTyped.ts";
import type { FieldWayBackProps } from "../../studio/FieldWayBack.tsx";
import { leaveRun, promptRun } from "../../studio/promptRun.ts";
import { type Filled, fill, textIn, wayBackTo } from "../../studio/replacedFields.ts";
import type { TextHome } from "../../widgets/textHome.ts";
import { currentProductId, isSameProduct, joinProductNames } from "../currentProduct.ts";
import { loadProductProfile, normalizeProductProfile, type ProductProfile } from "../profile.ts";
import { type Briefs, newBriefs } from "./briefs.ts";

export interface WizardState<Form> {
  /** Of the product that it was begun for. */
  productId: string;
  /** As it was when the page was last opened. */
  profile: ProductProfile;
  /** The name that the profile had last; one that was cleared meanwhile doesn't count. */
  product: string;
  /** ISO time: what was made earlier, and names no product, belongs to another one. */
  begunAt: string;
  form: Form;
  /** What the creator typed into fields that hold something else now. */
  replaced: Filled<Form>["replaced"];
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

/** What the creator says of a profile that has another name, and nothing else that is new. */
export type NameChange = "renamed" | "another";

export interface Wizard<Form> extends TextHome, Briefs<Form> {
  use: UseBoundStore<StoreApi<WizardState<Form>>>;
  runs: WizardRuns;
  patch(fields: Partial<Form>): void;
  /** To what was typed where something else stands now. */
  wayBack(state: WizardState<Form>): FieldWayBackProps;
  showStep(step: number): void;
  /**
   * For a page that opens. Takes over what has changed in the stored profile; what was typed in its place
   * can be taken back, and other edits of the form stay. Another product begins at the first step, with
   * nothing of the one before. Where only the creator can tell whether it is another one, it answers false
   * and leaves everything as it was.
   */
  open(nameChange?: NameChange): boolean;
  /** Shows the last step for a storyboard that hasn't been shown yet. */
  showBoard(sessionId: string): void;
  /** A failed storyboard was one of the reply that a new one has replaced. */
  forgetBoardError(): void;
}

interface WizardPlan<Form> {
  /** What it keeps is kept under this name, after a restart too. */
  name: string;
  runs: WizardRuns;
  form: Form;
  /** What the form tells of the product; the rest is how the creator wants the film. */
  productFields: readonly (keyof Form)[];
  /** The fields that the profile fills. */
  fromProfile: (profile: ProductProfile) => Partial<Form>;
  /** Drops what else belongs to a product. */
  leaveProduct?: () => void;
}

export function newWizard<Form extends { productName: string }>({
  name,
  runs,
  form: emptyForm,
  productFields,
  fromProfile,
  leaveProduct,
}: WizardPlan<Form>): Wizard<Form> {
  const begin = (): WizardState<Form> => ({
    productId: currentProductId(),
    profile: normalizeProductProfile(null),
    product: "",
    begunAt: new Date().toISOString(),
    form: emptyForm,
    replaced: null,
    pointDraft: "",
    step: 1,
    maxReached: 1,
    shownBoard: null,
  });
  const use = create(begin);

  function knownNames(): string[] {
    const { product, form } = use.getState();
    return [product, form.productName.trim()].filter(Boolean);
  }

  function isAnother(name: string): boolean {
    const known = knownNames();
    return name !== "" && known.length > 0 && !known.some((each) => isSameProduct(each, name));
  }

  function beginAnew(): void {
    for (const run of runs) leaveRun(run);
    leaveProduct?.();
    use.setState(begin());
  }

  /** The profile's fields that have changed since the page was last opened. */
  function changesIn(profile: ProductProfile): Partial<Form> {
    const before = fromProfile(use.getState().profile);
    const changed = Object.entries(fromProfile(profile)).filter(
      ([name, value]) => !isSame(value, before[name as keyof Form]),
    );
    return Object.fromEntries(changed) as Partial<Form>;
  }

  const filled = ({ form, replaced }: WizardState<Form>): Filled<Form> => ({
    fields: form,
    replaced,
    textOf: textIn,
  });

  /** Puts the values into the form, and keeps what was typed in their place. */
  function put(values: Partial<Form>, isTyped: (field: keyof Form) => boolean): void {
    const typed = Object.entries(values).filter(([field]) => isTyped(field as keyof Form));
    const next = Object.fromEntries(typed) as Partial<Form>;
    const { fields, replaced } = fill(filled(use.getState()), next);
    use.setState({ form: { ...fields, ...values }, replaced });
  }

  /** A run that the last end of the program broke off has left its step empty. */
  function lastStep(): number {
    return 2 + runs.findLastIndex((run) => promptRun(run).state.getState().status !== "idle");
  }

  return {
    ...keepTyped(name, use, ({ replaced, ...state }) => ({ replaced, ...state })),
    ...newBriefs(use, runs, productFields),
    use,
    runs,
    patch: (fields) => use.setState(({ form }) => ({ form: { ...form, ...fields } })),
    wayBack: (state) =>
      wayBackTo(filled(state), ({ fields, replaced }) => use.setState({ form: fields, replaced })),
    showStep: (step) =>
      use.setState(({ maxReached }) => ({ step, maxReached: Math.max(step, maxReached) })),
    open(nameChange) {
      use.setState(({ step, maxReached }) => ({
        step: Math.min(step, lastStep()),
        maxReached: Math.min(maxReached, lastStep()),
      }));
      const profile = loadProductProfile();
      if (use.getState().productId !== currentProductId()) beginAnew();
      else if (isAnother(profile.name)) {
        const isNameOnly = Object.keys(changesIn(profile)).length === 1;
        if (isNameOnly && !nameChange) return false;
        // The form may already name the next product.
        const [name = ""] = knownNames();
        if (nameChange === "renamed") joinProductNames([name, profile.name]);
        else beginAnew();
      }
      const { form, profile: before, product } = use.getState();
      const known = fromProfile(before);
      put(changesIn(profile), (field) => !isSame(form[field], known[field]));
      use.setState({ profile, product: profile.name || product });
      return true;
    },
    showBoard(sessionId) {
      // A page that opens for another product still tells of the last one's.
      const isOwn = promptRun(runs[1]).state.getState().reply?.sessionId === sessionId;
      if (!isOwn || use.getState().shownBoard === sessionId) return;
      use.setState({ shownBoard: sessionId, step: 3, maxReached: 3 });
    },
    forgetBoardError() {
      const { state } = promptRun(runs[1]);
      const { status, reply } = state.getState();
      if (status === "error") state.setState({ status: reply ? "done" : "idle", error: null });
    },
  };
}
