import { capcutStatus, listCapcutDrafts } from "../../services/capcut/drafts.ts";
import { analyzeTopics } from "../../services/hotnews/analyzeTopics.ts";
import { getHotTopicFeed } from "../../services/hotnews/feed.ts";
import { removeDraft, saveDraft, updateDraft } from "../../services/publish/drafts.ts";
import { formatForPlatform } from "../../services/publish/platformText.ts";
import { check } from "../check.ts";

const DRAFT_TITLE = "测试草稿";

/** Hot topics, publishing drafts and the CapCut assistant. */
export async function v31Smoke(): Promise<void> {
  await topicChecks();
  await draftChecks();
  const { configured, baseUrl } = capcutStatus();
  check("v31.capcut.status", configured && baseUrl.startsWith("http"), withoutKeys(baseUrl));
  check("v31.capcut.list", Array.isArray(listCapcutDrafts()));
}

/** Reports are shown to others, and the creator's own address may hold a key or a password. */
function withoutKeys(address: string): string {
  return address.replace(/(?<=:\/\/)[^/?#]*@|[?#].*$/g, "");
}

async function topicChecks(): Promise<void> {
  const { topics, mode, sources } = await getHotTopicFeed(true);
  // The built-in topics stand in for feeds that don't answer.
  const failure = mode === "demo" ? sources.find(({ error }) => error)?.error : undefined;
  check(
    "v31.hotnews.feed",
    topics.length > 0 && !failure,
    failure ?? `mode=${mode} topics=${topics.length}`,
  );
  const insights = analyzeTopics(topics.slice(0, 3), "短剧");
  check(
    "v31.hotnews.analyze",
    insights.length === 3 &&
      insights.every(({ relevance, insight }) => relevance >= 10 && insight !== ""),
    `relevance=${insights.map(({ relevance }) => relevance).join(",")}`,
  );
}

async function draftChecks(): Promise<void> {
  const saved = await saveDraft({
    title: DRAFT_TITLE,
    content: "正文内容",
    platforms: ["xiaohongshu", "toutiao"],
  });
  const draft = saved.find(({ title }) => title === DRAFT_TITLE);
  check("v31.publish.save", draft?.platforms.length === 2, draft?.id ?? "none");
  if (!draft) throw new Error("保存的草稿不在列表里");

  const text = formatForPlatform(draft, "xiaohongshu");
  const isComplete = text.includes(DRAFT_TITLE) && text.includes("#");
  check("v31.publish.format", isComplete, `${text.slice(0, 30)}…`);
  const updated = await updateDraft(draft.id, { status: "ready" });
  check(
    "v31.publish.update",
    updated.some(({ id, status }) => id === draft.id && status === "ready"),
  );
  const left = await removeDraft(draft.id);
  check(
    "v31.publish.remove",
    left.every(({ id }) => id !== draft.id),
  );
}
