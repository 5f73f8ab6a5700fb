import { create, type StoreApi, type UseBoundStore } from "zustand";
import { isSame } from "../../../../shared/isSame.ts";
import { saveTyped } from "../../stores/typed/saveTyped.ts";
import type { FieldWayBackProps } from "../../studio/FieldWayBack.tsx";
import { leaveRun, promptRun } from "../../studio/promptRun.ts";
import { type Filled, fill, textIn, wayBackTo } from "../../studio/replacedFields.ts";
import type { TextSaver } from "../../widgets/savedBy.ts";
import { currentProductId, isSameProduct, joinProductNames } from "../currentProduct.ts";
import { loadProductProfile, normalizeProductProfile, type ProductProfile } from "../profile.ts";
import { type Briefs, newBriefs, type ProductForm } from "./briefs.ts";

export interface WizardState<Form> {
  /** Of the product that it was begun for. */
  productId: string;
  /** As the form took it over last. */
  profile: ProductProfile;
  /** The name that the profile had last; one that was cleared meanwhile doesn't count. */
  product: string;
  /**
   * Whether the form follows the profile: not while the two tell of different products, nor until the
   * creator has said what only they can tell, whether another name is another product.
   */
  following: "yes" | "no" | "asks";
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

/** What the creator says of a profile that has another name. */
export type NameChange = "renamed" | "another";

export interface Wizard<Form> extends TextSaver, Briefs<Form> {
  use: UseBoundStore<StoreApi<WizardState<Form>>>;
  runs: WizardRuns;
  patch(fields: Partial<Form>): void;
  /** To what was typed where something else stands now. */
  wayBack(state: WizardState<Form>): FieldWayBackProps;
  showStep(step: number): void;
  /**
   * For a page that opens. Takes over what has changed in the stored profile; what was typed in its place
   * can be taken back, and other edits of the form stay. Another product begins at the first step, with
   * nothing of the one before.
   */
  open(nameChange?: NameChange): void;
  /** The form tells of the profile's product from now on. What stood there can be taken back. */
  takeProfile(): void;
  /** Shows the last step for a storyboard that hasn't been shown yet. */
  showBoard(sessionId: string): void;
  /** A failed storyboard was one of the reply that a new one has replaced. */
  forgetBoardError(): void;
}

interface WizardPlan<Form> {
  /** Its state lies under this name, after a restart too. */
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

export function newWizard<Form extends ProductForm>({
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
    following: "yes",
    begunAt: new Date().toISOString(),
    form: emptyForm,
    replaced: null,
    pointDraft: "",
    step: 1,
    maxReached: 1,
    shownBoard: null,
  });
  const use = create(begin);

  function beginAnew(): void {
    for (const run of runs) leaveRun(run);
    leaveProduct?.();
    use.setState(begin());
  }

  /** The profile's fields that have changed since the form took it over. */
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

  /** Puts the profile's values into the form, and keeps what isn't `known` from earlier in their place. */
  function takeOver(profile: ProductProfile, values: Partial<Form>, known: Partial<Form>): void {
    const state = use.getState();
    const typed = Object.entries(values).filter(
      ([field]) => !isSame(state.form[field as keyof Form], known[field as keyof Form]),
    );
    const { fields, replaced } = fill(filled(state), Object.fromEntries(typed) as Partial<Form>);
    const form = { ...fields, ...values };
    const product = profile.name || state.product;
    use.setState({ form, replaced, profile, product, following: "yes" });
  }

  /** A run that the last end of the program broke off has left its step empty. */
  function lastStep(): number {
    return 2 + runs.findLastIndex((run) => promptRun(run).state.getState().status !== "idle");
  }

  /** Whether there is more than the profile gave: a run, or what the creator typed of the product. */
  function isBegun(): boolean {
    const { form, profile, pointDraft } = use.getState();
    const given = { ...emptyForm, ...fromProfile(profile) };
    const isTyped = (field: keyof Form) => !isSame(form[field], given[field]);
    return lastStep() > 1 || pointDraft !== "" || productFields.some(isTyped);
  }

  function followingOf({ name }: ProductProfile): WizardState<Form>["following"] {
    const { product, form } = use.getState();
    const inForm = form.productName.trim() || product;
    if (!inForm || isSameProduct(name || product || inForm, inForm)) return "yes";
    if (!isSameProduct(product, inForm)) return "no";
    return isBegun() ? "asks" : "yes";
  }

  return {
    ...saveTyped(name, use, ({ replaced, following: _, ...state }) => ({ replaced, ...state })),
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
      const { productId, product } = use.getState();
      if (productId !== currentProductId() || nameChange === "another") beginAnew();
      if (nameChange === "renamed") joinProductNames([product, profile.name]);
      const following = followingOf(profile);
      const known = fromProfile(use.getState().profile);
      if (following === "yes") takeOver(profile, changesIn(profile), known);
      else use.setState({ following });
    },
    takeProfile() {
      const profile = loadProductProfile();
      const empty = Object.fromEntries(productFields.map((field) => [field, emptyForm[field]]));
      takeOver(profile, { ...(empty as Partial<Form>), ...fromProfile(profile) }, {});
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
