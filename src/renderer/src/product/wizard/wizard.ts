import { create, type StoreApi, type UseBoundStore } from "zustand";
import { isSame } from "../../../../shared/isSame.ts";
import { saveTyped } from "../../stores/typed/saveTyped.ts";
import { useUi } from "../../stores/ui/ui.ts";
import type { FieldWayBackProps } from "../../studio/FieldWayBack.tsx";
import { leaveRun, promptRun } from "../../studio/promptRun.ts";
import { type Filled, fill, textIn, wayBackTo } from "../../studio/replacedFields.ts";
import type { TextSaver } from "../../widgets/savedBy.ts";
import { currentProductId, isSameProduct } from "../currentProduct.ts";
import { loadProductProfile, normalizeProductProfile, type ProductProfile } from "../profile.ts";
import { takeTypedPoint } from "../typedPoint.ts";
import { type Briefs, newBriefs, type ProductFields, type ProductForm } from "./briefs.ts";

/** What goes and comes back with a product. */
type ProductOf<Form> = Form & Pick<WizardState<Form>, "profile">;

export interface WizardState<Form> {
  /** Of the product that it was begun for. */
  productId: string;
  /** What the form has its product from, as it took it over last. */
  profile: ProductProfile;
  /** The last name that came with a profile; one that was cleared meanwhile doesn't count. */
  product: string;
  /** Not while the form and the stored profile tell of different products. */
  isFollowing: boolean;
  /** ISO time: what was made earlier, and names no product, belongs to another one. */
  begunAt: string;
  form: Form;
  /** What the creator typed into fields that hold something else now. */
  replaced: Filled<ProductOf<Form>>["replaced"];
  /** A selling point that is typed and not yet in the list. */
  pointDraft: string;
  step: number;
  /** Falls only with what had been reached. */
  maxReached: number;
  /** The chat session of the newest storyboard that was brought up, or told of. */
  shownBoard: string | null;
}

/** The prompt runs whose replies the second and the third step show. */
export type WizardRuns = readonly [writing: string, board: string];

export interface Wizard<Form> extends TextSaver, Briefs<Form> {
  use: UseBoundStore<StoreApi<WizardState<Form>>>;
  runs: WizardRuns;
  patch(fields: Partial<Form>): void;
  /** To what was typed where something else stands now. */
  wayBack(state: WizardState<Form>): FieldWayBackProps;
  showStep(step: number): void;
  /**
   * For a page that opens. Takes over what has changed in the stored profile; what was typed in its place
   * can be taken back, and other edits of the form stay. A profile with another name takes the form's place,
   * unless the creator has typed another product there. After `goOnToNextProduct` everything begins anew.
   */
  open(): void;
  /**
   * The form tells of the profile's product from now on, and is shown. What stood there can be taken back;
   * what was written stays in its steps.
   */
  takeProfile(): void;
  /** Brings up a new storyboard. Nobody is taken away from the form: there they are told of it. */
  showBoard(): void;
  /** A failed storyboard was one of the reply that a new one has replaced. */
  forgetBoardError(): void;
}

interface WizardPlan<Form> {
  /** Its state lies under this name, after a restart too. */
  name: string;
  runs: WizardRuns;
  form: Form;
  productFields: ProductFields<Form>;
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
    isFollowing: true,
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

  const filled = ({ form, profile, replaced }: WizardState<Form>): Filled<ProductOf<Form>> => ({
    fields: { ...form, profile },
    replaced,
    textOf: textIn,
  });

  function put({ fields: { profile, ...form }, replaced }: Filled<ProductOf<Form>>): void {
    use.setState({ form: form as unknown as Form, profile, replaced });
    use.setState({ isFollowing: isFollowing() });
  }

  /** Takes over what has changed in the profile, and keeps what the creator had typed in its place. */
  function follow(profile: ProductProfile): void {
    const state = use.getState();
    const known = fromProfile(state.profile);
    const isNew = (field: string, value: unknown) => !isSame(value, known[field as keyof Form]);
    const changes = Object.entries(fromProfile(profile)).filter((change) => isNew(...change));
    const typed = changes.filter(([field]) => isNew(field, state.form[field as keyof Form]));
    const { replaced } = fill(filled(state), Object.fromEntries(typed) as Partial<ProductOf<Form>>);
    use.setState({
      form: { ...state.form, ...Object.fromEntries(changes) },
      profile,
      product: profile.name || state.product,
      isFollowing: true,
      replaced,
    });
  }

  /** A run that the last end of the program broke off has left its step empty. */
  function lastStep(): number {
    return 2 + runs.findLastIndex((run) => promptRun(run).state.getState().status !== "idle");
  }

  /** A profile without a name, and a form that never had one, tell of no other product. */
  function isFollowing(): boolean {
    const { name } = loadProductProfile();
    const { form, product } = use.getState();
    const inForm = form.productName.trim() || product;
    return !name || !inForm || isSameProduct(name, inForm);
  }

  const wizard: Wizard<Form> = {
    ...saveTyped(name, use, ({ replaced, isFollowing: _, ...state }) => ({ replaced, ...state })),
    ...newBriefs(use, productFields),
    use,
    runs,
    patch: (fields) => use.setState(({ form }) => ({ form: { ...form, ...fields } })),
    wayBack: (state) => wayBackTo(filled(state), put),
    showStep: (step) =>
      use.setState(({ maxReached }) => ({
        step,
        maxReached: Math.max(step, maxReached),
        isFollowing: isFollowing(),
      })),
    open() {
      use.setState(({ step, maxReached }) => ({
        step: Math.min(step, lastStep()),
        maxReached: Math.min(maxReached, lastStep()),
      }));
      if (use.getState().productId !== currentProductId()) beginAnew();
      const profile = loadProductProfile();
      const { form, profile: known, product } = use.getState();
      const isTyped = form.productName.trim() && !isSameProduct(form.productName, known.name);
      const wasTakenBack = isSameProduct(profile.name, product);
      if (isFollowing()) follow(profile);
      else if (isTyped || wasTakenBack) use.setState({ isFollowing: false });
      else wizard.takeProfile();
    },
    takeProfile() {
      takeTypedPoint(wizard);
      const profile = loadProductProfile();
      const empty = Object.fromEntries(productFields.map(([field]) => [field, emptyForm[field]]));
      const values = { ...empty, ...fromProfile(profile), profile } as Partial<ProductOf<Form>>;
      use.setState({ product: profile.name });
      put(fill(filled(use.getState()), values));
      wizard.showStep(1);
      wizard.showBoard();
    },
    showBoard() {
      const { status, reply } = promptRun(runs[1]).state.getState();
      const { step, shownBoard } = use.getState();
      if (!reply || shownBoard === reply.sessionId) return;
      use.setState({ shownBoard: reply.sessionId, step: step === 1 ? 1 : 3, maxReached: 3 });
      // One that failed has a toast of its own.
      if (step !== 1 || status !== "done") return;
      const { toast } = useUi.getState();
      if (reply.cutOff) toast("分镜没有写完，可在「出片」查看");
      else toast("分镜已生成，可在「出片」查看", "success");
    },
    forgetBoardError() {
      const { state } = promptRun(runs[1]);
      const { status, reply } = state.getState();
      if (status === "error") state.setState({ status: reply ? "done" : "idle", error: null });
    },
  };
  return wizard;
}
