import { create } from "zustand";
import { messageOf } from "../../../../../shared/messageOf.ts";
import type {
  DraftStatus,
  PublishDraft,
  PublishPlatform,
} from "../../../../../shared/types/publish.ts";
import { withBreak } from "../../../../../shared/work/brokenOff.ts";
import { api } from "../../../api/bridge.ts";
import { saveTyped } from "../../../stores/typed/saveTyped.ts";
import { useUi } from "../../../stores/ui/ui.ts";
import { draftTitle, findSavedDraft } from "./draftList.ts";
import { showDrafts, useDrafts } from "./useDrafts.ts";

export interface DraftForm {
  /** Null until the draft is in the queue. */
  id: string | null;
  title: string;
  content: string;
  /** In the order in which they were chosen. */
  platforms: PublishPlatform[];
  /** Addresses for `<img src>`. */
  images: string[];
  note: string;
  status: DraftStatus;
  topicId?: string;
  publishedAt?: string;
  /** As in the stored draft. */
  brokenOff: string[];
}

const EMPTY_FORM: DraftForm = {
  id: null,
  title: "",
  content: "",
  platforms: ["xiaohongshu"],
  images: [],
  note: "",
  status: "draft",
  brokenOff: [],
};

interface DraftEditor {
  /** Null while the editor is closed. */
  form: DraftForm | null;
  /** What can be had again without the editor. */
  kept: DraftForm;
  isSaving: boolean;
  /** Pictures on their way into the form. */
  reading: readonly File[] | null;
}

const CLOSED: DraftEditor = {
  form: null,
  kept: EMPTY_FORM,
  isSaving: false,
  reading: null,
};

/** Outlives the page: whoever looks something up elsewhere finds the text again. */
export const useDraftEditor = create<DraftEditor>(() => CLOSED);

const { getState: state, setState } = useDraftEditor;
const { toast } = useUi.getState();

const TYPED = ["title", "content", "note", "platforms", "images", "brokenOff"] as const;

/** Whether closing the editor would lose anything. */
export function hasUnsavedDraft({ form, kept }: Pick<DraftEditor, "form" | "kept">): boolean {
  return form !== null && TYPED.some((field) => !isSame(form[field], kept[field]));
}

function isSame(a: string | string[], b: string | string[]): boolean {
  if (typeof a === "string" || typeof b === "string") return a === b;
  return a.length === b.length && a.every((entry, place) => entry === b[place]);
}

export const typedDraft = saveTyped(
  "draft",
  useDraftEditor,
  (editor) => {
    const { form, kept } = editor;
    return hasUnsavedDraft(editor) ? { form, kept } : {};
  },
  { form: EMPTY_FORM },
);

const picturesIn = ({ form, kept }: DraftEditor) => [...(form?.images ?? []), ...kept.images];

/** Of the pictures that left the editor those go that no draft has. */
useDraftEditor.subscribe(async (now, before) => {
  const pictures = new Set(picturesIn(now));
  const gone = picturesIn(before).filter((picture) => !pictures.has(picture));
  if (gone.length === 0) return;
  await typedDraft.write();
  // One that stays only takes up room.
  await api.publish.dropPictures(gone).catch(() => {});
});

export function openNewDraft(): void {
  setState({ ...CLOSED, form: EMPTY_FORM });
}

export function openEdit(draft: PublishDraft): void {
  const form = formOf(draft);
  setState({ ...CLOSED, form, kept: form });
}

/** A generated article, which nothing but the editor holds. */
export function openComposed(fields: Partial<DraftForm>, isCutOff: boolean): void {
  const form = { ...EMPTY_FORM, ...fields };
  setState({ ...CLOSED, form: isCutOff ? { ...form, ...withBreak(form, form.content) } : form });
}

export function closeEditor(): void {
  setState(CLOSED);
}

function formOf(draft: PublishDraft): DraftForm {
  const { id, title, content, status, topicId, publishedAt } = draft;
  const { platforms, images = [], note = "", brokenOff = [] } = draft;
  return {
    id,
    title,
    content,
    platforms: platforms.length > 0 ? platforms : EMPTY_FORM.platforms,
    images,
    note,
    status,
    topicId,
    publishedAt,
    brokenOff,
  };
}

export function patchForm(fields: Partial<DraftForm>): void {
  setState(({ form }) => ({ form: form && { ...form, ...fields } }));
}

export function toggleFormPlatform(platform: PublishPlatform): void {
  const platforms = state().form?.platforms ?? [];
  patchForm({
    platforms: platforms.includes(platform)
      ? platforms.filter((chosen) => chosen !== platform)
      : [...platforms, platform],
  });
}

/** Answers null when nothing was saved; the creator knows why then, and the form is as it was. */
export async function saveForm(status?: DraftStatus): Promise<PublishDraft | null> {
  const { form, kept, isSaving } = state();
  if (!form || isSaving) return null;
  if (!form.title.trim() && !form.content.trim()) {
    toast("标题和正文不能都为空", "error");
    return null;
  }
  setState({ isSaving: true });
  const { images, note, topicId, publishedAt, brokenOff } = form;
  // Another program may have stored another text since the editor opened: neither goes.
  const storedNow = (form.id && (await storedText(form.id))) ?? kept.content;
  const content = form.content === kept.content ? storedNow : form.content;
  const isSplit = ![kept.content, content].includes(storedNow);
  const id = isSplit ? null : form.id;
  const sent = {
    ...(id && { id }),
    title: draftTitle(form.title),
    content,
    platforms: form.platforms.length > 0 ? form.platforms : EMPTY_FORM.platforms,
    images,
    note,
    brokenOff,
    status: status ?? form.status,
    ...(topicId && { topicId }),
    ...(publishedAt && { publishedAt }),
  };
  const idsBefore = new Set(useDrafts.getState().drafts.map((draft) => draft.id));
  try {
    const answer = await api.publish.save(sent);
    showDrafts(answer);
    const saved = findSavedDraft(answer, sent, idsBefore);
    if (!saved) throw new Error("保存草稿失败，请重试");
    const stored = formOf(saved);
    setState({ form: stored, kept: stored });
    // After a crash it would open as a new one, to be saved twice.
    void typedDraft.write();
    if (isSplit) toast("这篇草稿在别处改过，你写的另存成了一篇。", "info");
    return saved;
  } catch (error) {
    toast(messageOf(error, "保存草稿失败，请重试"), "error");
    return null;
  } finally {
    setState({ isSaving: false });
  }
}

async function storedText(draftId: string): Promise<string | undefined> {
  const drafts = await api.publish.drafts().catch(() => []);
  return drafts.find(({ id }) => id === draftId)?.content;
}
