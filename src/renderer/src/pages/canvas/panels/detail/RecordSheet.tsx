import { CANVAS_TYPE_TEXT } from "../../../../../../shared/canvas/nodeTypes.ts";
import { countNonBlank } from "../../../../../../shared/text.ts";
import type { Project } from "../../../../../../shared/types/project.ts";
import { ThreeViewGrid } from "../../../../assets/ThreeViewGrid.tsx";
import { storedScenePrompt } from "../../../../canvas/prompts.ts";
import type {
  ChapterView,
  CharacterView,
  SceneView,
  ShotView,
  StructuralView,
  WorldbookView,
} from "../../../../canvas/viewTypes.ts";
import {
  CHAPTER_STATUS_TEXT,
  CHARACTER_ROLE_TEXT,
  SHOT_SIZE_TEXT,
} from "../../../../stores/projects/projectLabels.ts";
import { copyAndTell } from "../../../../stores/ui/copyAndTell.ts";
import { Badge } from "../../../../widgets/Badge.tsx";
import { BadgeRow } from "../../../../widgets/BadgeRow.tsx";
import { labelOf } from "../../../../widgets/tone.ts";
import { DetailRow, PromptRow, TextRow } from "./DetailRow.tsx";
import styles from "./RecordSheet.module.css";

const MEDIUM_TEXT: Record<string, string> = { live: "真人实拍", image: "静态图像" };

/** The record of the project behind a card, to read and to copy from. */
export function RecordSheet({ view, project }: { view: StructuralView; project: Project }) {
  const chapter = "chapterTitle" in view && view.type !== "chapter" && view.chapterTitle;
  return (
    <>
      <div className={styles.origin}>
        <Badge>{CANVAS_TYPE_TEXT[view.type]}</Badge>
        {chapter && <span className={styles.chapter}>所属：{chapter}</span>}
        <code>{view.refId}</code>
      </div>
      <div className={styles.sheet}>
        <Rows view={view} project={project} />
      </div>
    </>
  );
}

function Rows({ view, project }: { view: StructuralView; project: Project }) {
  switch (view.type) {
    case "chapter":
      return <ChapterRows view={view} />;
    case "scene":
      return <SceneRows view={view} project={project} />;
    case "shot":
      return <ShotRows view={view} project={project} />;
    case "character":
      return <CharacterRows view={view} />;
    case "worldbook":
      return <WorldbookRows view={view} />;
  }
}

function ChapterRows({ view: { entity: chapter, volumeTitle } }: { view: ChapterView }) {
  const { status, synopsis, scenes, shots, wordCount, content, beats, summary } = chapter;
  const words = wordCount || countNonBlank(content);
  return (
    <>
      <DetailRow label="状态">
        <Badge>{labelOf(CHAPTER_STATUS_TEXT, status)}</Badge>
      </DetailRow>
      <DetailRow label="所属卷">{volumeTitle || "—"}</DetailRow>
      <TextRow label="本章梗概" text={synopsis} empty="（暂无）" />
      <DetailRow label="规模" wide>
        {scenes.length} 场 · {shots.length} 镜 · {words} 字
      </DetailRow>
      {beats.length > 0 && (
        <DetailRow label={`逐拍提纲（${beats.length}）`} wide>
          <ol className={styles.beats}>
            {beats.map((beat, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two beats may read alike
              <li key={place}>{beat}</li>
            ))}
          </ol>
        </DetailRow>
      )}
      {summary && <TextRow label="章节摘要" text={summary} empty="" />}
    </>
  );
}

function SceneRows({ view, project }: { view: SceneView; project: Project }) {
  const { order, location, timeOfDay, characterIds, synopsis } = view.entity;
  const prompt = storedScenePrompt(view.entity, project.kind);
  return (
    <>
      <DetailRow label="场号">场 {order}</DetailRow>
      <DetailRow label="地点">{location || "—"}</DetailRow>
      <DetailRow label="时间">{timeOfDay || "—"}</DetailRow>
      <DetailRow label="出场角色">{characterNames(characterIds, project)}</DetailRow>
      <TextRow label="场景梗概" text={synopsis} empty="（暂无）" />
      <DetailRow label="所在章节" wide>
        {view.chapterTitle || "—"}
      </DetailRow>
      <PromptRow
        label="EN · 场景生图提示词"
        prompt={prompt}
        onCopy={() => copyAndTell(prompt, "场景提示词已复制")}
      />
    </>
  );
}

function ShotRows({ view, project }: { view: ShotView; project: Project }) {
  const shot = view.entity;
  const prompt = view.prompt ?? "";
  return (
    <>
      <DetailRow label="镜号 / 分格号">{shot.order}</DetailRow>
      <DetailRow label="景别">
        <BadgeRow>
          <Badge>{labelOf(SHOT_SIZE_TEXT, shot.shotSize)}</Badge>
          <span className={styles.dim}>{shot.shotSize}</span>
        </BadgeRow>
      </DetailRow>
      <DetailRow label="运镜">{shot.cameraMovement}</DetailRow>
      <DetailRow label="时长">{shot.durationSec} 秒</DetailRow>
      <DetailRow label="介质">{MEDIUM_TEXT[shot.mediaType] ?? "视频"}</DetailRow>
      <TextRow label="画面动作" text={shot.actionSummary} empty="（暂无）" />
      <TextRow label="台词 / 旁白" text={shot.dialogue} empty="（无台词）" />
      <DetailRow label="出场角色" wide>
        {characterNames(shot.characterIds, project)}
      </DetailRow>
      <PromptRow
        label="EN · 生图提示词"
        prompt={prompt}
        onCopy={() => copyAndTell(prompt, "镜头提示词已复制")}
      />
    </>
  );
}

function CharacterRows({ view }: { view: CharacterView }) {
  const { role, aliases, profile, appearance, statusNotes, variations } = view.entity;
  const prompt = view.prompt ?? "";
  return (
    <>
      <DetailRow label="定位">
        <Badge>{labelOf(CHARACTER_ROLE_TEXT, role)}</Badge>
      </DetailRow>
      <DetailRow label="别名">{aliases.join(" / ") || "—"}</DetailRow>
      <TextRow label="人物设定" text={profile} empty="（暂无）" />
      <TextRow label="外貌描述" text={appearance} empty="（暂无）" />
      <TextRow label="当前状态" text={statusNotes} empty="（无）" />
      <DetailRow label={`外观变体（${variations.length}）`} wide>
        <BadgeRow>
          {variations.length === 0 && "—"}
          {variations.map(({ id, label, description }) => (
            <Badge key={id} soft title={description}>
              {label}
            </Badge>
          ))}
        </BadgeRow>
      </DetailRow>
      <DetailRow label="三视图占位" wide>
        <ThreeViewGrid size="md" />
        <p className={styles.dim}>占位：接入图像 API 后将在这里生成角色三视图并回填角色卡。</p>
      </DetailRow>
      <PromptRow
        label="EN · 角色生图提示词"
        prompt={prompt}
        onCopy={() => copyAndTell(prompt, "角色提示词已复制")}
      />
    </>
  );
}

function WorldbookRows({ view }: { view: WorldbookView }) {
  const prompt = view.prompt ?? "";
  return (
    <>
      <DetailRow label="词条名" wide>
        {view.entity.key}
      </DetailRow>
      <TextRow label="词条内容" text={view.entity.content} empty="（暂无）" />
      <PromptRow
        label="EN · 世界观概念提示词"
        prompt={prompt}
        onCopy={() => copyAndTell(prompt, "世界观提示词已复制")}
      />
    </>
  );
}

function characterNames(ids: readonly string[], { characters }: Project): string {
  const names = ids.flatMap(
    (id) => characters.find((character) => character.id === id)?.name ?? [],
  );
  return names.join("、") || "—";
}
