import { cutText } from "../../../shared/text.ts";
import type {
  CharacterCard,
  ProjectKind,
  Scene,
  Shot,
  StyleBible,
  WorldbookEntry,
} from "../../../shared/types/project.ts";
import { withoutParameters } from "../../../shared/videoParameters.ts";
import { looksOf } from "../../../shared/work/cast.ts";

export const CHARACTER_ROLE_EN: Partial<Record<string, string>> = {
  protagonist: "lead character",
  supporting: "supporting character",
  antagonist: "villain",
  extra: "background character",
};

/** For the creator to copy into an image tool: English words around the work's own texts. */
function promptOf(...parts: string[]): string {
  return parts.filter(Boolean).join(", ");
}

export function characterPrompt(card: CharacterCard): string {
  const { role, variations } = card;
  const labels = variations.map(({ label }) => label).join(" / ");
  return promptOf(
    "character design sheet",
    "three-view turnaround (front / side / back)",
    CHARACTER_ROLE_EN[role] ?? "",
    looksOf(card),
    variations.length > 0 ? `variants: ${labels}` : "",
    "cinematic lighting, clean neutral background, high detail",
  );
}

type SceneTexts = Pick<Scene, "location" | "timeOfDay" | "synopsis">;

export function scenePrompt(
  { location, timeOfDay, synopsis }: SceneTexts,
  kind: ProjectKind = "short_drama",
): string {
  const texts = {
    location: location.trim(),
    timeOfDay: timeOfDay.trim(),
    synopsis: synopsis.trim(),
  };
  return storedScenePrompt(texts, kind);
}

/** With the scene's texts exactly as they are. */
export function storedScenePrompt(
  { location, timeOfDay, synopsis }: SceneTexts,
  kind: ProjectKind,
): string {
  return promptOf(
    "scene establishing shot",
    location,
    timeOfDay,
    synopsis,
    kind === "comic_drama"
      ? "comic panel art, cel shading"
      : "vertical drama still, cinematic composition",
  );
}

export function worldbookPrompt({ key, content }: WorldbookEntry): string {
  return promptOf(
    "worldbuilding concept art",
    key,
    cutText(content.trim(), 90),
    "cinematic concept art, high detail",
  );
}

export function shotPrompt({ visualPrompt, actionSummary }: Shot): string {
  return (
    withoutParameters(visualPrompt).trim() ||
    promptOf("cinematic film still", actionSummary.trim(), "dramatic lighting")
  );
}

export interface StyleBibleItem {
  label: string;
  value: string;
  prompt: string;
}

export function styleBibleItems({
  globalStyle,
  cameraLanguage,
  artDirection,
}: StyleBible): StyleBibleItem[] {
  return [
    {
      label: "全局风格",
      value: globalStyle,
      prompt: promptOf("visual style bible", globalStyle),
    },
    {
      label: "镜头语言",
      value: cameraLanguage,
      prompt: promptOf("cinematography language", cameraLanguage),
    },
    {
      label: "美术指导",
      value: artDirection,
      prompt: promptOf("art direction", artDirection, "color script"),
    },
  ];
}
