import {
  addDoubaoAccount,
  removeDoubaoAccount,
  testDoubaoAccount,
} from "../../services/doubao/accounts.ts";
import { setDoubaoConfig } from "../../services/doubao/doubaoFile.ts";
import { getDoubaoStatus } from "../../services/doubao/doubaoIpc.ts";
import {
  generateDoubaoVideo,
  listDoubaoTasks,
  removeDoubaoTask,
  updateDoubaoTask,
} from "../../services/doubao/tasks.ts";
import { check } from "../check.ts";

const COOKIE = "sessionid=demo-biscuit-string-8080";

/** The Doubao channel as far as it goes without a server. */
export async function doubaoSmoke(): Promise<void> {
  const { mode, model, durationSec } = setDoubaoConfig({
    mode: "web-handoff",
    model: "Seedance 2.0 Fast",
    ratio: "16:9",
    durationSec: 10,
  });
  check("doubao.config", mode === "web-handoff" && durationSec === 10, `model=${model}`);
  check("doubao.status", getDoubaoStatus().mode === "web-handoff");

  const account = addDoubaoAccount({ name: "测试账号", cookie: COOKIE }).at(-1);
  const masked = account?.cookieMasked ?? "";
  check("doubao.account-add", masked.includes("…"), masked);
  const accountId = account?.id ?? "";
  const tested = await testDoubaoAccount(accountId);
  check("doubao.account-test", tested.ok, tested.message);

  await taskChecks();

  setDoubaoConfig({ mode: "cookie-api", bridgeBaseUrl: "" });
  const { ok, message } = await testDoubaoAccount(accountId);
  check("doubao.cookie-api-guard", !ok && message.includes("桥接"), message.slice(0, 40));
  const left = removeDoubaoAccount(accountId);
  check(
    "doubao.account-remove",
    left.every(({ id }) => id !== accountId),
  );
}

async function taskChecks(): Promise<void> {
  const { id, status, channel } = await generateDoubaoVideo({
    prompt: "一只小狐狸站在灯塔下看海，电影感，夜景",
  });
  const isWaiting = status === "pending" && channel === "doubao-free";
  check("doubao.generate", isWaiting, `id=${id} status=${status}`);
  const done = updateDoubaoTask(id, {
    status: "done",
    videoUrl: "https://video.example/lighthouse.mp4",
  });
  check("doubao.task-update", done.status === "done" && Boolean(done.videoUrl?.endsWith(".mp4")));
  check(
    "doubao.tasks",
    (await listDoubaoTasks()).some((task) => task.id === id),
  );
  check(
    "doubao.task-remove",
    removeDoubaoTask(id).every((task) => task.id !== id),
  );
}
