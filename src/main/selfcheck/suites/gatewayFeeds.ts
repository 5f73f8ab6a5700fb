import type { StylePreset } from "../../../shared/types/catalog.ts";
import { getModelCatalog } from "../../services/models/modelCatalog.ts";
import { setSettings } from "../../services/settings/settings.ts";
import { removeLocalStyle, saveLocalStyle, syncStyles } from "../../services/styles/styles.ts";
import { checkUpdate } from "../../services/updates/updates.ts";
import { check } from "../check.ts";

const LOCAL_STYLE: StylePreset = {
  id: "local-smoke",
  name: "冒烟本地风格",
  kind: "prompt-style",
  genre: "novel",
  description: "测试",
  prompt: "smoke style prompt",
  updatedAt: "",
  source: "local",
};

/** Models and prices, the version feed and the styles. */
export async function feedChecks(base: string): Promise<void> {
  await modelChecks();

  setSettings({ updateFeedUrl: `${base}/updates/latest.json` });
  const { available, currentVersion, latestVersion, error } = await checkUpdate();
  check(
    "updates.check",
    available && isNewerRelease(latestVersion, currentVersion),
    error ?? `当前 ${currentVersion} → 最新 ${latestVersion}`,
  );

  setSettings({ styleFeedUrl: `${base}/api/style-presets` });
  const { presets, complete, error: styleError } = await syncStyles();
  const names = presets.map(({ name }) => name).join("、");
  check(
    "styles.sync",
    presets.length >= 3 && complete && !styleError,
    styleError ?? `预设 ${presets.length} 个（${names}）`,
  );
  const isLocalStyle = ({ id }: StylePreset) => id === LOCAL_STYLE.id;
  check("styles.saveLocal", saveLocalStyle(LOCAL_STYLE).presets.some(isLocalStyle));
  check("styles.removeLocal", !removeLocalStyle(LOCAL_STYLE.id).presets.some(isLocalStyle));
}

async function modelChecks(): Promise<void> {
  const { models, sources } = await getModelCatalog({ refresh: true });
  const priced = models.filter(({ priceSource }) => priceSource === "gateway").length;
  check(
    "models.catalog",
    models.length >= 5 && priced >= 5,
    `模型 ${models.length} 个，含价格 ${priced} 个，源=${sources.join("+")}`,
  );
  const text = models.find(({ name }) => name === "deepseek-chat");
  const image = models.find(({ name }) => name === "gpt-image-2");
  check(
    "models.price",
    text?.priceUnit === "token" && (text.priceCny ?? 0) > 0 && image?.priceUnit === "call",
    `deepseek ¥${text?.priceCny}/1M · gpt-image ¥${image?.priceCny}/次`,
  );
}

/** By the first two numbers: the third is for corrections. */
function isNewerRelease(latest: string, current: string): boolean {
  const numbers = (version: string) =>
    version.split(".").map((part) => Number.parseInt(part, 10) || 0);
  const [major = 0, minor = 0] = numbers(latest);
  const [currentMajor = 0, currentMinor = 0] = numbers(current);
  return major === currentMajor ? minor > currentMinor : major > currentMajor;
}
