import { randomUUID } from "node:crypto";
import { join } from "node:path";
import { CAPCUT_DRAFT_SERVICE } from "../../../shared/brand.ts";
import { PAYLOAD_SAVED } from "../../../shared/capcutFailure.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import { lastMadeFirst } from "../../../shared/newestFirst.ts";
import { list } from "../../../shared/shape.ts";
import {
  type CapcutCreateRequest,
  type CapcutDraft,
  type CapcutStatus,
  capcutDraft,
} from "../../../shared/types/capcut.ts";
import { asText } from "../../base/asText.ts";
import { getDataDir } from "../../base/dataFolder.ts";
import { toJson, writeInFolder } from "../../base/files.ts";
import { createStore } from "../../base/store.ts";
import { SHORTEST_PART, withoutSecrets } from "../../base/withoutSecrets.ts";
import { getProjectSync } from "../projects/projects.ts";
import { getSettingsSync } from "../settings/settings.ts";
import { createOnService } from "./draftService.ts";
import { buildPayload, type CapcutPayload } from "./payload.ts";

/** The latest ended first. */
const store = createStore({
  name: "capcut-drafts.json",
  title: "剪映草稿记录",
  shape: list(capcutDraft),
  open: (stored): CapcutDraft[] => stored ?? [],
  close: (drafts) => drafts,
});

export function capcutStatus(): CapcutStatus {
  const baseUrl = getSettingsSync().capcutBaseUrl?.trim() || CAPCUT_DRAFT_SERVICE;
  return { configured: baseUrl !== "", baseUrl };
}

/** The latest begun first. */
export function listCapcutDrafts(): CapcutDraft[] {
  return store.get().toSorted(lastMadeFirst);
}

/** Every attempt leaves a record. When the service fails, the payload is saved to be used by hand. */
export async function createCapcutDraft(request: CapcutCreateRequest): Promise<CapcutDraft> {
  const project = getProjectSync(request?.projectId);
  if (!project) throw new Error("作品不存在");
  const payload = buildPayload(project, asText(request.name), request);
  const isChosen = request.chapterId || request.part;
  if (isChosen && payload.texts.length === 0) throw new Error("选中的部分没有文案，请重新选择。");
  const { baseUrl } = capcutStatus();
  const { capcutApiKey: apiKey = "" } = getSettingsSync();
  const begun = {
    id: `cc-${randomUUID().slice(0, 8)}`,
    name: payload.name,
    createdAt: new Date().toISOString(),
    baseUrl: withoutKey(baseUrl, apiKey),
  };
  const draft = await createOnService(baseUrl, apiKey, payload).then(
    (url): CapcutDraft => ({ ...begun, status: "exported", url: url && withoutKey(url, apiKey) }),
    async (error): Promise<CapcutDraft> => {
      const reason = messageOf(error, "接口不可用");
      return { ...begun, status: "error", error: reason + (await savePayload(begun.id, payload)) };
    },
  );
  store.change("tell", (drafts) => [draft, ...drafts]);
  return draft;
}

export function removeCapcutDraft(id: string): CapcutDraft[] {
  store.change("fail", (drafts) => drafts.filter((draft) => draft.id !== id));
  return listCapcutDrafts();
}

/** Answers how that went, in words that end the draft's error. */
async function savePayload(id: string, payload: CapcutPayload): Promise<string> {
  try {
    const path = join(getDataDir(), "capcut-payloads", `${id}.json`);
    await writeInFolder(path, [Buffer.from(toJson(payload))]);
    return PAYLOAD_SAVED;
  } catch (error) {
    console.error("[capcut] 草稿 JSON 保存失败", error);
    return "（草稿 JSON 也没有存上）";
  }
}

/** An address may hold the key, as typed or as addresses write it. */
function withoutKey(address: string, apiKey: string): string {
  const isTelling = apiKey.length >= SHORTEST_PART;
  return isTelling ? withoutSecrets(address, [apiKey, encodeURIComponent(apiKey)]) : address;
}
