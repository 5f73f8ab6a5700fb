import { CAPCUT_DOCS, CAPCUT_DRAFT_SERVICE } from "../../../shared/brand.ts";
import type { BridgeApi } from "../../../shared/contract.ts";
import type { CapcutDraft } from "../../../shared/types/capcut.ts";
import { storedList } from "./frame/db.ts";
import { openTab } from "./frame/openTab.ts";
import { now } from "./frame/time.ts";

const baseUrl = CAPCUT_DRAFT_SERVICE;
const stored = storedList<CapcutDraft>("capcut.list");
const openDocs = async () => openTab(CAPCUT_DOCS);

export const capcut: BridgeApi["capcut"] = {
  status: async () => ({ configured: true, baseUrl }),
  list: async () => stored.read(),
  async create(request) {
    const draft: CapcutDraft = {
      id: `cc-${Date.now()}`,
      name: request?.name ?? "示例草稿",
      createdAt: now(),
      status: "draft",
      baseUrl,
    };
    stored.change((drafts) => [draft, ...drafts]);
    return draft;
  },
  remove: async (id) => stored.change((drafts) => drafts.filter((draft) => draft.id !== id)),
  open: openDocs,
  openDocs,
};
