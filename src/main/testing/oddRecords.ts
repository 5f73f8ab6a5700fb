import { isRecord } from "../../shared/isRecord.ts";
import type { GatewayInfo } from "../../shared/types/account.ts";
import type { CapcutDraft } from "../../shared/types/capcut.ts";
import type { ModelCatalog, StylePreset } from "../../shared/types/catalog.ts";
import type { DoubaoConfig, DoubaoVideoTask } from "../../shared/types/doubao.ts";
import type { HotTopic } from "../../shared/types/hotnews.ts";
import type { McpServerConfig } from "../../shared/types/mcp.ts";
import type { Project } from "../../shared/types/project.ts";
import type { PublishDraft } from "../../shared/types/publish.ts";
import type { Session } from "../../shared/types/session.ts";
import type { AppSettings } from "../../shared/types/settings.ts";
import type { DoubaoAccountRecord } from "../services/doubao/doubaoFile.ts";

/** What other versions, other programs and people's hands have left in files. */
const ODD = [null, 5, "odd", [null, "odd"], { odd: 1 }, 1e300];

/** The record once for each odd value at each place in it, lists apart, under an id of its own. */
export function oddVariants<T extends object>(record: T): Record<string, unknown>[] {
  const variants = Object.entries(record).flatMap(([name, value]) =>
    [...ODD, ...(isRecord(value) ? oddVariants(value) : [])].map((odd) => [name, odd] as const),
  );
  return variants.map(([name, odd], place) => ({
    ...record,
    ...("id" in record && { id: `${record.id}-${place}` }),
    [name]: odd,
  }));
}

/** The value with all those variants, and the odd values themselves, in each of its lists. */
export function withOddEntries(value: unknown): unknown {
  if (Array.isArray(value)) {
    const records = value.filter(isRecord);
    return [...value.map(withOddEntries), ...records.flatMap(oddVariants), ...ODD];
  }
  if (!isRecord(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, own]) => [name, withOddEntries(own)]),
  );
}

type Whole<T> = T extends (infer E)[]
  ? Whole<E>[]
  : T extends object
    ? { [K in keyof T]-?: Whole<NonNullable<T[K]>> }
    : T;

const TIME = "2026-01-01T00:00:00.000Z";
const text = "夜色漫过海面。";

const scene = {
  id: "scene",
  order: 1,
  title: "码头",
  location: "码头",
  timeOfDay: "夜",
  synopsis: text,
  characterIds: ["person"],
  uncast: ["船夫"],
};
const shot = {
  id: "shot",
  order: 1,
  sceneId: "scene",
  shotSize: "MS" as const,
  cameraMovement: "pan" as const,
  actionSummary: text,
  dialogue: text,
  characterIds: ["person"],
  uncast: ["船夫"],
  visualPrompt: "rain",
  durationSec: 4,
  mediaType: "live" as const,
};
const review = {
  score: 80,
  dimensions: [{ name: "节奏", score: 80, comment: text }],
  issues: [text],
  suggestion: text,
};
const rest = { next: 1, before: 1, script: "fingerprint", instruction: text };
const card = {
  id: "free_1",
  type: "text" as const,
  refId: "free_1",
  x: 10,
  y: 10,
  collapsed: false,
  placed: true,
  band: { x: 0, y: 0 },
  data: {
    title: "便签",
    content: text,
    generated: "fingerprint",
    url: "https://example.com/a.png",
    urlFromModel: true,
    model: "mock-model",
    priceText: "¥1",
    status: "done" as const,
    note: text,
    params: { seed: 1 },
  },
};
const ends = { from: "free_1", to: "free_1-1" };
const link = { id: "edge", ...ends, label: "接", weak: false, drawn: ends };

// Every field of each stored record, once: the compiler asks for a new one here.

export const WHOLE_PROJECT: Whole<Project> = {
  id: "whole",
  kind: "short_drama",
  title: "潮信",
  premise: text,
  target: { volumes: 1, chaptersPerVolume: 3, wordsPerChapter: 2500, episodeMinutes: 2 },
  characters: [
    {
      id: "person",
      name: "阿澜",
      aliases: ["小澜"],
      role: "旁白",
      profile: text,
      appearance: text,
      variations: [{ id: "look", label: "雨衣", description: text }],
      statusNotes: text,
    },
  ],
  worldbook: [{ id: "entry", key: "潮汐", content: text }],
  styleBible: { globalStyle: text, cameraLanguage: text, artDirection: text },
  volumes: [
    {
      id: "volume",
      title: "第一季",
      order: 1,
      premise: text,
      chapters: [
        {
          id: "chapter",
          title: "第1集",
          order: 1,
          status: "drafted",
          synopsis: text,
          planned: "fingerprint",
          beats: [text],
          content: text,
          textId: "second",
          summary: text,
          wordCount: 7,
          review,
          scenes: [scene],
          shots: [shot],
          keptTexts: [
            {
              id: "kept",
              text,
              author: "model",
              isMade: true,
              reason: "replaced",
              textId: "first",
              summary: text,
              review,
            },
          ],
          generated: "fingerprint",
          taken: "fingerprint",
          keptLists: [
            {
              id: "lists",
              scenes: [scene],
              shots: [shot],
              restOfScenes: rest,
              restOfShots: rest,
              madeFrom: "fingerprint",
              scenesFrom: "fingerprint",
              madeAs: "fingerprint",
              isWaiting: true,
            },
          ],
          restOfScenes: rest,
          restOfShots: rest,
          madeFrom: "fingerprint",
          scenesFrom: "fingerprint",
          madeAs: "fingerprint",
          brokenOff: [text],
        },
      ],
    },
  ],
  continuity: [
    {
      id: "thread",
      type: "foreshadow",
      chapterRef: "第1集",
      chapterId: "chapter",
      textId: "first",
      description: text,
      status: "open",
      resolvedAt: TIME,
    },
  ],
  artifacts: [
    {
      id: "artifact",
      kind: "outline",
      refId: "chapter",
      prompt: text,
      providerId: "mock",
      model: "mock-model",
      createdAt: TIME,
      content: text,
      meta: { tokens: 5 },
    },
  ],
  docs: [{ id: "doc", title: "大纲.md", kind: "story", content: text, updatedAt: TIME }],
  director: {
    name: "第一场",
    environment: text,
    keyframes: [
      {
        id: "frame",
        label: "起",
        camera: { azimuth: 10, elevation: 10, distance: 8, fov: 48 },
        prompt: text,
        durationSec: 3,
        motion: text,
      },
    ],
    updatedAt: TIME,
  },
  canvas: {
    nodes: [card],
    edges: [link],
    viewport: { x: 0, y: 0, zoom: 1 },
    kept: [{ id: "taken", node: card, links: [link], isWaiting: true, action: "turn" }],
  },
  replacedPremises: { kept: [text], plan: text },
  createdAt: TIME,
  updatedAt: TIME,
};

export const WHOLE_SESSION: Whole<Session> = {
  id: "session",
  title: "夜谈",
  projectId: "whole",
  createdAt: TIME,
  updatedAt: TIME,
  status: "idle",
  messages: [
    {
      id: "message",
      role: "assistant",
      content: text,
      createdAt: TIME,
      command: "/大纲",
      replyTo: "question",
      firstTry: "question",
      oneShot: true,
      error: text,
      stopped: true,
      cutOff: true,
      lacksHistory: true,
      refusal: true,
    },
  ],
};

export const WHOLE_SETTINGS: Whole<AppSettings> = {
  providers: [
    {
      id: "mock",
      label: "模拟模型",
      baseUrl: "http://127.0.0.1:9/v1",
      apiKey: "key",
      models: ["mock-model"],
      enabled: true,
      isCustom: true,
    },
  ],
  activeProviderId: "mock",
  activeModel: "mock-model",
  skillsDir: "/skills",
  theme: "dark",
  streaming: true,
  temperature: 0.7,
  maxTokens: 4096,
  disabledSkills: ["local/poetry"],
  updateFeedUrl: "http://127.0.0.1:9/latest.json",
  styleFeedUrl: "http://127.0.0.1:9/styles",
  lastUpdateCheck: TIME,
  hotTopicSources: ["http://127.0.0.1:9/topics"],
  capcutBaseUrl: "http://127.0.0.1:9",
  capcutApiKey: "key",
  profileName: "砚友",
  avatarDataUrl: "data:image/png;base64,AAAA",
};

const STYLE: Whole<StylePreset> = {
  id: "style",
  name: "水墨",
  kind: "style-bible",
  genre: "general",
  description: text,
  prompt: "ink",
  previewUrl: "https://example.com/a.png",
  version: "1",
  updatedAt: TIME,
  source: "local",
};

/** The other files of the data folder, by name. */
export const WHOLE_FILES = {
  "settings.json": WHOLE_SETTINGS,
  "sessions.json": [WHOLE_SESSION],
  "replies-under-way.json": WHOLE_SESSION.messages.map((reply) => ({
    sessionId: WHOLE_SESSION.id,
    question: { ...reply, id: "question", role: "user" },
    reply: { ...reply, id: "left" },
  })),
  "mcp.json": {
    servers: [
      {
        id: "server",
        name: "连接器",
        transport: "http",
        command: "node",
        args: ["-v"],
        url: "http://127.0.0.1:9",
        headers: { Authorization: "key" },
        enabled: false,
        source: "market",
        marketSlug: "slug",
        installedAt: TIME,
      } satisfies Whole<McpServerConfig>,
    ],
  },
  "doubao.json": {
    config: {
      mode: "web-handoff",
      model: "Seedance 2.0 Fast",
      ratio: "16:9",
      durationSec: 10,
      bridgeBaseUrl: "http://127.0.0.1:9",
    } satisfies Whole<DoubaoConfig>,
    accounts: [
      {
        id: "account",
        name: "账号",
        cookieEnc: "",
        encrypted: false,
        enabled: true,
        status: "error",
        error: text,
        quotaUsedToday: 1,
        quotaDate: "2026-1-1",
        lastUsedAt: TIME,
      } satisfies Whole<DoubaoAccountRecord>,
    ],
  },
  "doubao-tasks.json": [
    {
      id: "task",
      prompt: text,
      model: "Seedance 2.0 Fast",
      ratio: "16:9",
      durationSec: 10,
      channel: "doubao-free",
      status: "done",
      createdAt: TIME,
      updatedAt: TIME,
      projectId: "whole",
      nodeId: "shot",
      accountId: "account",
      videoUrl: "https://example.com/a.mp4",
      localPath: "/a.mp4",
      error: text,
    } satisfies Whole<DoubaoVideoTask>,
  ],
  "publish-drafts.json": [
    {
      id: "draft",
      title: "草稿",
      content: text,
      platforms: ["toutiao"],
      images: ["/pictures/a.png"],
      status: "draft",
      topicId: "topic",
      createdAt: TIME,
      updatedAt: TIME,
      publishedAt: TIME,
      note: "海 夜",
      brokenOff: [text],
    } satisfies Whole<PublishDraft>,
  ],
  "capcut-drafts.json": [
    {
      id: "capcut",
      name: "草稿",
      createdAt: TIME,
      status: "exported",
      baseUrl: "http://127.0.0.1:9",
      url: "http://127.0.0.1:9/draft",
      error: text,
    } satisfies Whole<CapcutDraft>,
  ],
  "styles.json": {
    remote: [STYLE],
    local: [STYLE],
    syncedAt: TIME,
    askedAt: TIME,
    feedUrl: "http://127.0.0.1:9/styles",
  },
  "models.json": {
    models: [
      {
        name: "mock-model",
        capability: "text",
        group: "default",
        priceUnit: "token",
        priceCny: 1,
        priceSource: "gateway",
        syncedAt: TIME,
        outputPriceCny: 1,
        modelRatio: 1,
        completionRatio: 1,
        groupRatio: 1,
      },
    ],
    sources: ["pricing"],
    groupRatio: 1,
    usdExchangeRate: 7.3,
    syncedAt: TIME,
    complete: true,
    error: text,
  } satisfies Whole<ModelCatalog>,
  "hot-topics.json": {
    from: "http://127.0.0.1:9/hot",
    fetchedAt: TIME,
    topics: [
      {
        id: "topic",
        title: text,
        source: "微博",
        hot: "982万",
        url: "http://127.0.0.1:9/1",
        publishedAt: TIME,
        tags: ["短剧"],
      } satisfies Whole<HotTopic>,
    ],
  },
  "account.json": {
    encrypted: false,
    payload: "e30=",
    gateway: {
      systemName: "网关",
      version: "1",
      serverAddress: "http://127.0.0.1:9",
      workingBase: "http://127.0.0.1:9",
      quotaPerUnit: 500_000,
      usdExchangeRate: 7.3,
      quotaDisplayType: "USD",
      displayInCurrency: true,
      enableDrawing: false,
      docsLink: "http://127.0.0.1:9/doc",
      topUpLink: "http://127.0.0.1:9/topup",
      emailVerification: false,
    } satisfies GatewayInfo,
    updatedAt: TIME,
  },
};
