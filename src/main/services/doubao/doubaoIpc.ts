import { DOUBAO_WEB } from "../../../shared/doubaoWeb.ts";
import type { DoubaoStatus } from "../../../shared/types/doubao.ts";
import { asText } from "../../base/asText.ts";
import { platform } from "../../base/currentPlatform.ts";
import { handle } from "../../base/handlers.ts";
import { getMainWindow } from "../app/appWindow.ts";
import {
  addDoubaoAccount,
  dayOf,
  listDoubaoAccounts,
  quotaToday,
  removeDoubaoAccount,
  testDoubaoAccount,
  updateDoubaoAccount,
} from "./accounts.ts";
import { accountRecords, getDoubaoConfig, setDoubaoConfig } from "./doubaoFile.ts";
import {
  doubaoTasks,
  generateDoubaoVideo,
  listDoubaoTasks,
  removeDoubaoTask,
  updateDoubaoTask,
} from "./tasks.ts";

export function registerDoubaoIpc(): void {
  handle("doubao", {
    status: getDoubaoStatus,
    config: getDoubaoConfig,
    setConfig: setDoubaoConfig,
    accounts: listDoubaoAccounts,
    addAccount: addDoubaoAccount,
    updateAccount: updateDoubaoAccount,
    removeAccount: removeDoubaoAccount,
    testAccount: testDoubaoAccount,
    tasks: listDoubaoTasks,
    generate: generateDoubaoVideo,
    updateTask: updateDoubaoTask,
    removeTask: removeDoubaoTask,
    openWeb: openDoubaoWeb,
  });
}

export function getDoubaoStatus(): DoubaoStatus {
  const { mode, bridgeBaseUrl } = getDoubaoConfig();
  const accounts = accountRecords();
  const today = dayOf(new Date());
  return {
    mode,
    bridgeConfigured: Boolean(bridgeBaseUrl),
    accountsCount: accounts.length,
    enabledAccounts: accounts.filter((account) => account.enabled).length,
    quotaToday: accounts.reduce((sum, account) => sum + quotaToday(account), 0),
    tasksToday: doubaoTasks().filter((task) => dayOf(new Date(task.createdAt)) === today).length,
    webUrl: DOUBAO_WEB,
  };
}

/** The prompt waits on the clipboard for the creator to paste it. */
async function openDoubaoWeb(prompt?: string): Promise<void> {
  const text = asText(prompt).trim();
  if (text) await getMainWindow()?.writeClipboard(text);
  await platform().openExternal(DOUBAO_WEB);
}
