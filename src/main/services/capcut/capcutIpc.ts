import { CAPCUT_DOCS } from "../../../shared/brand.ts";
import { mayBeMade } from "../../../shared/capcutFailure.ts";
import { isWebAddress } from "../../../shared/isWebAddress.ts";
import { platform } from "../../base/currentPlatform.ts";
import { handle } from "../../base/handlers.ts";
import { capcutStatus, createCapcutDraft, listCapcutDrafts, removeCapcutDraft } from "./drafts.ts";

export function registerCapcutIpc(): void {
  handle("capcut", {
    status: capcutStatus,
    list: listCapcutDrafts,
    create: createCapcutDraft,
    remove: removeCapcutDraft,
    open: openCapcutDraft,
    openDocs: () => platform().openExternal(CAPCUT_DOCS),
  });
}

/**
 * One that may have been made is looked for where its service is; any other without an address of its own
 * is explained in the documentation.
 */
async function openCapcutDraft(id: string): Promise<void> {
  const draft = listCapcutDrafts().find((candidate) => candidate.id === id);
  const url = (draft && mayBeMade(draft) ? draft.baseUrl : draft?.url) ?? "";
  await platform().openExternal(isWebAddress(url) ? url.trim() : CAPCUT_DOCS);
}
