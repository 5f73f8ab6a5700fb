/*
 * Shows the image providers from the settings and lets the user add, edit, test, switch, remove
 * and choose a default one. Providers are written through updateProviders, whereas notes and the
 * default choice go to separate storage, so saving and removing change the provider first and the
 * rest only once that has worked. One form is open at a time, and its state lives here. Saves and
 * tests are asynchronous, and formsOpened tells whether the form they started from is still the
 * one on screen.
 */
import { ImagePlus, Info, Plus } from "lucide-react";
import { useRef, useState } from "react";
import { isImageProvider } from "../../../../../shared/channels.ts";
import { messageOf } from "../../../../../shared/messageOf.ts";
import type {
  AppSettings,
  ProviderConfig,
  TestProviderResult,
} from "../../../../../shared/types/settings.ts";
import { switchChannel, withChannel } from "../../../stores/settings/channelChanges.ts";
import { useSettings } from "../../../stores/settings/settings.ts";
import { saveFailure } from "../../../stores/settings/useSavePatch.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Button } from "../../../widgets/Button.tsx";
import { ConfirmDialog } from "../../../widgets/ConfirmDialog.tsx";
import { EmptyCard } from "../../../widgets/EmptyCard.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { Section } from "../../../widgets/Section.tsx";
import { SideColumn } from "../../../widgets/SideColumn.tsx";
import { imageNotes } from "../providerNotes.ts";
import { testChannel } from "../testChannel.ts";
import { DefaultImageChannel } from "./DefaultImageChannel.tsx";
import { GATEWAY, readDefaultChannel, writeDefaultChannel } from "./defaultChannel.ts";
import { ImageProviderCard } from "./ImageProviderCard.tsx";
import { ImageProviderForm } from "./ImageProviderForm.tsx";
import {
  draftOf,
  type ImageForm,
  imageFormOf,
  missingIn,
  NEW_IMAGE_FORM,
  nextImageId,
} from "./imageProviders.ts";

const NOT_YET = "砚羽现在还不能生成图片，这里的通道都不会被调用。";

/**
 * The latest test result with the provider it belongs to. There is one for the whole section, so a
 * new result replaces that of another provider.
 */
interface TestedProvider {
  id: string;
  result: TestProviderResult;
}

export function SettingsImageSection({ settings }: { settings: AppSettings }) {
  const updateProviders = useSettings((state) => state.updateProviders);
  const toast = useToast();
  // The function itself is passed, so storage is read on the first render only. Later changes must
  // go to both the state and the storage.
  const [defaultChannel, setDefaultChannel] = useState(readDefaultChannel);
  // Null while no form is open.
  const [form, setForm] = useState<ImageForm | null>(null);
  const [saving, setSaving] = useState(false);
  // Set from the start of a test until its toast; it also blocks the form's test button meanwhile.
  const [testingId, setTestingId] = useState<string | null>(null);
  const [tested, setTested] = useState<TestedProvider | null>(null);
  // The provider awaiting confirmation. The dialog is open exactly while this is set.
  const [removing, setRemoving] = useState<ProviderConfig | null>(null);
  /** Counts the forms opened: a late answer to one is none to the next. */
  const formsOpened = useRef(0);
  // A filtered view for display. Writes must start from the full list that updateProviders hands
  // over, or the providers filtered out here would be lost.
  const providers = settings.providers.filter(isImageProvider);
  // An open form counts as content: the empty card makes way for the notice, and the add button
  // moves to the section's head.
  const isEmpty = providers.length === 0 && !form;
  const resultOf = (id: string) => (tested?.id === id ? tested.result : null);

  // Every opening, switching and closing of a form goes through here. The count rises on closing
  // too, so an answer that arrives after a cancel finds no matching form. Any test result on
  // display is cleared as well.
  function showForm(next: ImageForm | null) {
    formsOpened.current += 1;
    setForm(next);
    setTested(null);
  }

  // Saves the provider, then its note, then closes the form. On a failure at either step the form
  // stays open with its content for another attempt.
  async function save() {
    if (!form || missingIn(form) || saving) return;
    setSaving(true);
    // Taken before the first await. If the form is number 3 and the user cancels during the save,
    // the count becomes 4, and the end of this save leaves whatever form is open then alone.
    const formSaved = formsOpened.current;
    const isSameForm = () => formsOpened.current === formSaved;
    let provider = draftOf(form);
    let isKnown = false;
    try {
      const isSaved = await updateProviders((current) => {
        // The id of a new provider is chosen from the list about to be changed, not from the
        // rendered one, which may be older. With "image-1" and "image-3" present it becomes
        // "image-4". The result is kept outside the callback, since the note and the toast need
        // the final id.
        provider = { ...provider, id: form.editingId ?? nextImageId(current.providers) };
        isKnown = current.providers.some(({ id }) => id === provider.id);
        return { providers: withChannel(current.providers, provider) };
      });
      if (!isSaved) throw new Error(saveFailure());
      // The note comes second because it is stored under the provider's id, which a new provider
      // has only now.
      if (!imageNotes.save(provider.id, form.note)) {
        // The provider itself is saved: another attempt must not add it again.
        if (isSameForm()) setForm((now) => now && { ...now, editingId: provider.id });
        throw new Error("说明没有保存成功，请重试");
      }
      imageNotes.dropTyped(form.editingId ?? "");
      toast(`生图通道「${provider.label}」已${isKnown ? "更新" : "保存"}`, "success");
      // Also clears the test result, which described the draft and not the saved record.
      if (isSameForm()) showForm(null);
    } catch (error) {
      toast(messageOf(error), "error");
    }
    // Reached after success and failure alike, as the catch swallows the error; otherwise the save
    // button would stay busy.
    setSaving(false);
  }

  // Tests started from a card keep their result in any case. The form passes isWanted, so a result
  // for a form since closed is not shown in the next one; the toast still reports it.
  async function test(provider: ProviderConfig, isWanted = () => true) {
    setTestingId(provider.id);
    const result = await testChannel(provider);
    if (isWanted()) setTested({ id: provider.id, result });
    toast(result.message, result.ok ? "success" : "error");
    setTestingId(null);
  }

  // The id alone can't tell two new forms apart, as both are tested as "image-preview". The count
  // taken here can.
  function testForm() {
    const formTested = formsOpened.current;
    if (form) void test(draftOf(form), () => formsOpened.current === formTested);
  }

  // The note and the default choice are touched only after the provider is gone from the settings,
  // so a failed save loses nothing.
  async function doRemove({ id }: ProviderConfig) {
    const isGone = await updateProviders(({ providers: current }) => ({
      providers: current.filter((provider) => provider.id !== id),
    }));
    if (!isGone) {
      toast(saveFailure(), "error");
      return;
    }
    imageNotes.remove(id);
    // Without this the stored default would name a provider that no longer exists.
    if (defaultChannel === id) {
      setDefaultChannel(GATEWAY);
      writeDefaultChannel(GATEWAY);
    }
    toast("生图通道已删除", "success");
  }

  function chooseDefault(id: string, name: string) {
    setDefaultChannel(id);
    writeDefaultChannel(id);
    toast(`默认生图通道：${name}`, "success");
  }

  // Silent on success, since the switch itself shows the new state; only a failure gets a toast.
  async function toggle(id: string, enabled: boolean) {
    if (!(await updateProviders(switchChannel(id, enabled)))) toast(saveFailure(), "error");
  }

  // Used in the section's head or in the empty card, never in both at once. Texts typed earlier
  // and not saved are laid over the blank form.
  const addButton = (
    <Button
      icon={<Plus />}
      onClick={() => showForm({ ...NEW_IMAGE_FORM, ...imageNotes.readTyped("") })}
    >
      新增生图通道
    </Button>
  );
  return (
    <SideColumn
      side={
        <DefaultImageChannel
          providers={providers}
          chosen={defaultChannel}
          onChoose={chooseDefault}
        />
      }
    >
      <Section
        title="生图 API"
        desc="图片生成供应商 · 默认生图通道 · 连通性测试（密钥仅保存在本机）"
        action={!isEmpty && addButton}
      >
        {isEmpty ? (
          <EmptyCard
            icon={<ImagePlus aria-hidden />}
            title="还没有自建生图通道"
            desc={`${NOT_YET}想先准备好，填写 API 地址、密钥与模型名就能测试。`}
            action={addButton}
          />
        ) : (
          <Notice icon={<Info aria-hidden />} tone="primary" title="生图功能待接入">
            {NOT_YET}可以先完成配置与测试，生图接入后即可选用。
          </Notice>
        )}
        {providers.map((provider) => (
          <ImageProviderCard
            key={provider.id}
            provider={provider}
            note={imageNotes.read(provider.id)}
            isDefault={provider.id === defaultChannel}
            testing={provider.id === testingId}
            result={resultOf(provider.id)}
            onToggle={(enabled) => toggle(provider.id, enabled)}
            onTest={() => void test(provider)}
            onEdit={() =>
              showForm({ ...imageFormOf(provider), ...imageNotes.readTyped(provider.id) })
            }
            onDelete={() => setRemoving(provider)}
          />
        ))}
      </Section>
      {form && (
        <ImageProviderForm
          key={form.editingId}
          form={form}
          onChange={(fields) => {
            // Records the edit outside this component too, so its texts survive when the form
            // vanishes without a save or cancel. imageNotes drops the key and the switch from what
            // it records.
            imageNotes.type(form.editingId ?? "", fields);
            setForm({ ...form, ...fields });
          }}
          saving={saving}
          testing={testingId}
          result={resultOf(draftOf(form).id)}
          onTest={testForm}
          onCancel={() => {
            // Cancelling is a deliberate discard, so the recorded texts go too.
            imageNotes.dropTyped(form.editingId ?? "");
            showForm(null);
          }}
          onSave={() => void save()}
        />
      )}
      <Note>生图通道与「AI 对话」的渠道分开管理，不会用来对话。密钥请只交给你信任的服务。</Note>
      <ConfirmDialog
        open={removing !== null}
        onClose={() => setRemoving(null)}
        title="删除生图通道"
        desc={
          <>
            确定删除生图通道「<b>{removing?.label}</b>」？本机保存的 API Key
            与说明会一并移除，无法恢复。
          </>
        }
        onConfirm={() => removing && doRemove(removing)}
      />
    </SideColumn>
  );
}
