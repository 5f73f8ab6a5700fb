import { isInstalled } from "../../../shared/isInstalled.ts";
import { isRecord } from "../../../shared/isRecord.ts";
import type {
  MarketSkillDetail,
  SkillManifest,
  SkillSearchHit,
} from "../../../shared/types/skills.ts";
import { asRecord } from "../../base/asRecord.ts";
import { asText } from "../../base/asText.ts";
import { count, flag, rightFields, tags, text } from "../../base/rightFields.ts";

type Fields = Record<string, unknown>;

const STANDARD_NAMESPACE = "community";

/** Pages put the "@" before a namespace themselves. */
export function withoutAt(name: string): string {
  return name.replace(/^@/, "");
}

/** The market tells whose a skill is in several ways. */
export function normalizeNamespace({ namespace, ownerName }: Fields): string {
  const { handle, displayName, publicSlug } = asRecord(namespace);
  const given = [namespace, handle, displayName, publicSlug].map(asText).find(Boolean);
  return given ? withoutAt(given) : withoutAt(asText(ownerName)) || STANDARD_NAMESPACE;
}

export function toHit(item: Fields, local: readonly SkillManifest[]): SkillSearchHit {
  const slug = asText(item.slug) || asText(item.name) || "unknown";
  const namespace = normalizeNamespace(item);
  const names = { name: asText(item.name) || slug, fullName: `@${namespace}/${slug}` };
  return {
    ...names,
    namespace,
    description: asText(item.description_zh) || asText(item.description),
    version: asText(item.version),
    installed: isInstalled(names, local),
  };
}

export function toDetail(answer: Fields): MarketSkillDetail {
  const description = text(answer.description_zh) || answer.description;
  return rightFields<MarketSkillDetail>(
    { ...answer, description },
    {
      slug: text,
      name: text,
      namespace: (namespace) =>
        isRecord(namespace) ? normalizeNamespace({ namespace }) : text(namespace),
      version: text,
      installed: flag,
      description: text,
      tags,
      category: text,
      downloads: count,
      stars: count,
      updatedAt: text,
      readme: text,
    },
  );
}
