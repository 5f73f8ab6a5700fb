import { CAPCUT_DRAFT_SERVICE } from "../../../shared/brand.ts";
import { isWebAddress } from "../../../shared/isWebAddress.ts";
import { platform } from "../../base/currentPlatform.ts";
import { handle } from "../../base/handlers.ts";
import { capcutStatus, createCapcutDraft, listCapcutDrafts, removeCapcutDraft } from "./drafts.ts";

const DOCS = `${CAPCUT_DRAFT_SERVICE}/docs`;

export function registerCapcutIpc(): void {
  handle("capcut", {
    status: capcutStatus,
    list: listCapcutDrafts,
    create: createCapcutDraft,
    remove: removeCapcutDraft,
    open: openCapcutDraft,
    openDocs: () => platform().openExternal(DOCS),
  });
}

/** A draft without an address of its own is explained in the documentation. */
async function openCapcutDraft(id: string): Promise<void> {
  const url = listCapcutDrafts().find((draft) => draft.id === id)?.url ?? "";
  await platform().openExternal(isWebAddress(url) ? url.trim() : DOCS);
}
