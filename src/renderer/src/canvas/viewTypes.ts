import type {
  CanvasFreeType,
  CanvasNodeData,
  CanvasNodeType,
  CanvasStructuralType,
} from "../../../shared/types/canvas.ts";
import type {
  Chapter,
  CharacterCard,
  Scene,
  Shot,
  WorldbookEntry,
} from "../../../shared/types/project.ts";
import type { Tone } from "../widgets/tone.ts";

/** Everything a card shows, and how large it is. */
export interface CardView<T extends CanvasNodeType = CanvasNodeType> {
  id: string;
  type: T;
  refId: string;
  title: string;
  subtitle?: string;
  badge: { text: string; tone: Tone };
  meta: { label: string; value: string }[];
  body: string;
  /** For an image tool. */
  prompt?: string;
  collapsed: boolean;
  width: number;
  /** Of the expanded card. */
  height: number;
}

/** The card of a project's record. */
interface RecordView<T extends CanvasStructuralType, E> extends CardView<T> {
  entity: E;
}

export interface InChapter {
  chapterId: string;
  /** As on its card. */
  chapterTitle: string;
}

interface InScene extends InChapter {
  sceneId: string;
}

export type ChapterView = RecordView<"chapter", Chapter> & InChapter & { volumeTitle: string };
export type SceneView = RecordView<"scene", Scene> & InScene;
export type ShotView = RecordView<"shot", Shot> & InScene & { dialogue: string };
export type CharacterView = RecordView<"character", CharacterCard>;
export type WorldbookView = RecordView<"worldbook", WorldbookEntry>;

export type StructuralView = ChapterView | SceneView | ShotView | CharacterView | WorldbookView;

export interface FreeView extends CardView<CanvasFreeType> {
  data: CanvasNodeData;
  free: true;
}

export type CanvasNodeView = StructuralView | FreeView;

/** By node id; a node without a flag is expanded. */
export type CollapsedFlags = Readonly<Record<string, boolean>>;
