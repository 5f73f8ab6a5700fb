/*
 * Shows the style catalog, filtered by kind, and lets the user reload it, sync it with the remote
 * source, and add or remove local styles. A load replaces the catalog outright; the answers to
 * sync, save and remove go through take, which reconciles them with what is on screen. Load
 * failures stay visible as a notice, while sync and removal report theirs as toasts.
 */
import { Plus, RefreshCw, RotateCw, Sparkles } from "lucide-react";
import { useCallback, useEffect, useState } from "react";
import { messageOf } from "../../../../../shared/messageOf.ts";
import type { StyleCatalog, StylePreset } from "../../../../../shared/types/catalog.ts";
import { api } from "../../../api/bridge.ts";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { KIND_META, STYLE_KINDS, type StyleKind } from "../../../stores/styles/styleKinds.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Button } from "../../../widgets/Button.tsx";
import { Chip } from "../../../widgets/Chip.tsx";
import { ConfirmDialog } from "../../../widgets/ConfirmDialog.tsx";
import { EmptyCard } from "../../../widgets/EmptyCard.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { Section } from "../../../widgets/Section.tsx";
import { SkeletonList } from "../../../widgets/Skeleton.tsx";
import { reconcile, type StyleChange } from "./reconcile.ts";
import styles from "./SettingsStylesSection.module.css";
import { StyleCard } from "./StyleCard.tsx";
import { STYLE_OF_TEXTS, type StyleDraft, StyleDraftModal } from "./StyleDraftModal.tsx";
import { StyleFeedCard } from "./StyleFeedCard.tsx";

export function SettingsStylesSection() {
  const toast = useToast();
  // Null until a catalog has arrived; presets then falls back to an empty list, so the counts show
  // 0.
  const [catalog, setCatalog] = useState<StyleCatalog | null>(null);
  // Drops to false after the first attempt, failed or not, and stays there. A later reload
  // therefore keeps the list on screen instead of showing the skeleton again.
  const [firstLoad, setFirstLoad] = useState(true);
  const [error, setError] = useState<string | null>(null);
  const [syncing, setSyncing] = useState(false);
  const [filter, setFilter] = useState<StyleKind | "all">("all");
  const [isDraftOpen, setIsDraftOpen] = useState(false);
  const [removing, setRemoving] = useState<StylePreset | null>(null);
  const presets = catalog?.presets ?? [];
  // Serves both the list and the count on each chip, so the two can't disagree.
  const ofKind = (kind: StyleKind | "all") =>
    kind === "all" ? presets : presets.filter((preset) => preset.kind === kind);
  const shown = ofKind(filter);

  // Clears the old error first, so a successful retry removes the notice. On failure setCatalog
  // isn't reached and the earlier catalog stays. The empty dependency list keeps the function
  // stable; otherwise the effect below would load again after every render.
  const load = useCallback(async () => {
    setError(null);
    try {
      setCatalog(await api.styles.catalog());
    } catch (failure) {
      setError(messageOf(failure, "读取风格目录失败"));
    }
    setFirstLoad(false);
  }, []);

  // The void matters: an effect may return only a cleanup function, not the promise of load.
  useEffect(() => void load(), [load]);

  // Uses the updater form because the catalog may have changed while the call was under way. The
  // optional change tells reconcile which preset was just added or removed.
  const take = (answer: StyleCatalog, change?: StyleChange) =>
    setCatalog((now) => reconcile(now, answer, change));

  // The answer is taken before it is judged, so even one that carries an error updates the list.
  // An error in the answer and a rejected call both end in an error toast; an answer that is
  // neither failed nor complete gets a neutral one.
  async function sync() {
    setSyncing(true);
    try {
      const answer = await api.styles.sync();
      take(answer);
      // Counts the remote presets only, as the answer's list can hold local ones too.
      const remote = answer.presets.filter(({ source }) => source === "remote");
      if (answer.error) toast(`同步失败：${answer.error}`, "error");
      else if (answer.complete) toast(`已同步 ${remote.length} 个远程风格`, "success");
      else toast("同步完成：后台暂未返回远程风格（保留本地缓存）", "info");
    } catch (failure) {
      toast(messageOf(failure, "同步失败"), "error");
    }
    setSyncing(false);
  }

  // Has no catch: a rejected call goes on to the modal that called it, and the lines that close
  // the modal and report success are skipped, so the draft stays open.
  async function saveLocal(draft: StyleDraft) {
    const now = new Date();
    const preset: StylePreset = {
      ...draft,
      ...{ id: "", source: "local", updatedAt: now.toISOString() },
    };
    // The same preset under an id made here from the clock, for reconcile to work with. The time
    // is written in base 36: 1000 ms would give "local-rs".
    const preview = { ...preset, id: `local-${now.getTime().toString(36)}` };
    take(await api.styles.saveLocal(preset), { added: preview });
    setIsDraftOpen(false);
    toast(`本地风格「${draft.name}」已保存`, "success");
  }

  // Called once the dialog is confirmed. The id goes to reconcile as well, so that it knows which
  // preset was meant to disappear.
  async function removeLocal({ id }: StylePreset) {
    try {
      take(await api.styles.removeLocal(id), { removed: id });
      toast("本地风格已删除", "success");
    } catch (failure) {
      toast(messageOf(failure, "删除失败"), "error");
    }
  }

  // Sync and reload stay disabled until the first load has ended. The empty card tells two cases
  // apart: no presets at all, or none of the chosen kind.
  return (
    <Section
      title="风格圣经与提示词"
      desc="远程下发 + 本地自定义 · 在画布上挑选使用"
      action={
        <>
          <Button
            icon={<RefreshCw />}
            disabled={firstLoad}
            busy={syncing}
            busyText="同步中…"
            onClick={() => void sync()}
          >
            从后台同步
          </Button>
          <Button icon={<Plus />} onClick={() => setIsDraftOpen(true)}>
            新增本地风格
          </Button>
        </>
      }
    >
      {error && <Notice tone="danger">{error}</Notice>}
      <StyleFeedCard catalog={catalog} />
      <div className={styles.filters}>
        <fieldset aria-label="风格类型">
          <Chip pressed={filter === "all"} count={presets.length} onClick={() => setFilter("all")}>
            全部
          </Chip>
          {STYLE_KINDS.map((kind) => (
            <Chip
              key={kind}
              pressed={filter === kind}
              count={ofKind(kind).length}
              onClick={() => setFilter(kind)}
            >
              {KIND_META[kind].label}
            </Chip>
          ))}
        </fieldset>
        <Button
          size="sm"
          variant="quiet"
          icon={<RotateCw />}
          disabled={firstLoad}
          onClick={() => void load()}
        >
          重载目录
        </Button>
      </div>
      {firstLoad && <SkeletonList rows={3} />}
      {!firstLoad && shown.length === 0 && (
        <EmptyCard
          icon={<Sparkles aria-hidden />}
          title={presets.length === 0 ? "还没有风格预设" : "该类型下暂无预设"}
          desc="后台接口上线前可先「新增本地风格」维护自己的风格圣经；接口就绪后点「从后台同步」即可拉取。"
        />
      )}
      {shown.map((preset) => (
        <StyleCard
          // Synced and local presets may share an id.
          key={`${preset.source} ${preset.kind} ${preset.id}`}
          preset={preset}
          onRemove={() => setRemoving(preset)}
        />
      ))}
      <Note>
        远程风格来自后台下发接口，本地风格仅保存在本机；在「{PAGE_LABEL.canvas}
        」里挑选后，会接到提示词末尾。{STYLE_OF_TEXTS}
      </Note>
      {isDraftOpen && <StyleDraftModal onClose={() => setIsDraftOpen(false)} onSave={saveLocal} />}
      <ConfirmDialog
        open={removing !== null}
        onClose={() => setRemoving(null)}
        title="删除本地风格"
        desc={
          <>
            确定删除本地风格「<b>{removing?.name}</b>」？远程下发的预设不受影响，删除后无法恢复。
          </>
        }
        onConfirm={() => removing && removeLocal(removing)}
      />
    </Section>
  );
}
