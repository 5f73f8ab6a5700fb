import { createStore, type StoreApi } from "zustand/vanilla";
import type { Project, ReadProject } from "../../../../shared/types/project.ts";
import { PROJECT_MISSING } from "../../../../shared/work/projectMissing.ts";
import { api } from "../../api/bridge.ts";
import type { TextSaver } from "../../widgets/savedBy.ts";
import { changeOf } from "../typed/recordChange.ts";
import { changeFieldAgain, forgetTypedField, writeTypedField } from "../typed/typedRecords.ts";
import { saveBeforeLeaving } from "./leaving.ts";
import {
  type EditableField,
  onProjectRemoved,
  type ProjectFields,
  useProjects,
} from "./projects.ts";
import { onWorkReplaced } from "./replacedWorks.ts";
import { type SaveState, type ValueSaver, valueSaver } from "./valueSaver.ts";

export interface FieldSaver<V> extends TextSaver {
  /** By project; one that isn't listed has had no change here. */
  saves: StoreApi<Record<string, SaveState>>;
  /**
   * Saves the field's new value after the delay, which takes the place of the one that is running.
   * Without a delay the value only goes along with a save that waits already. `value` is asked when
   * the save is sent. Another project may be open by then: it answers from what it has captured.
   */
  change(projectId: string, value: () => V, delayMs?: number): void;
  /** The newest value that isn't stored yet: whoever reads the project has to prefer it. */
  unsaved(projectId: string): V | undefined;
  /**
   * The field's newest value, for a page that opens the project as it was just read. One that couldn't
   * be saved counts as a new change: it is tried again soon.
   */
  open(project: ReadProject): V | undefined;
  /** The open page takes over what another program has stored, at a moment at which nothing is unsaved. */
  follow(take: (project: Project) => void): void;
  /**
   * Sends what is unsaved, of one project or of all, before it returns: what is read from the core
   * afterwards has it. Answers whether all of it is stored.
   */
  flush(projectId?: string): Promise<boolean>;
  /** No save takes a frame of a gesture, until the function returned is called. */
  pause(): () => void;
}

/** What the values of a page are made from. */
interface Base<V> {
  value: V | undefined;
  /** As the work had it that was read. */
  timesReplaced: number | undefined;
}

const NOTHING_SAVED: SaveState = {
  unsaved: false,
  changed: false,
  saving: false,
  savedAt: null,
  failure: null,
};
/** After opening a project whose field couldn't be saved. */
const RETRY_MS = 500;

type FieldValue<F extends EditableField> = NonNullable<Project[F]>;

/** Puts a value into the newest record. `over` is what it was made from. */
type Join<V> = (stored: Project, value: V, over: V | undefined) => ProjectFields;

/**
 * Saves one field of every project, of which it is the only writer in this program, unless there is a
 * `join`. When another program has written the work, only what was changed here is changed there. A failure
 * is told once, then it stands in `saves` until a save succeeds.
 */
export function fieldSaver<F extends EditableField>(
  field: F,
  tellFailure: (message: string) => void,
  join?: Join<FieldValue<F>>,
): FieldSaver<FieldValue<F>> {
  type Value = FieldValue<F>;
  const saves = createStore<Record<string, SaveState>>(() => ({}));
  const works = new Map<string, ValueSaver<Value>>();
  const bases = new Map<string, Base<Value>>();
  /** Works that another program has written since their page read them. */
  const outdated = new Set<string>();
  let takeOver: (project: Project) => void = () => {};
  let pauses = 0;

  const baseIn = (project: ReadProject | undefined): Base<Value> => ({
    value: project?.[field] ?? undefined,
    timesReplaced: project?.timesReplaced,
  });
  const baseOf = (projectId: string) =>
    bases.get(projectId) ?? baseIn(useProjects.getState().details[projectId]);

  async function store(projectId: string, value: Value): Promise<void> {
    if (join) {
      const { editProject } = useProjects.getState();
      // By then an earlier save has ended, and the value stands over what that one stored.
      const joined = await editProject(projectId, (stored) =>
        join(stored, value, baseOf(projectId).value),
      );
      if (!joined) throw new Error(PROJECT_MISSING);
      bases.set(projectId, baseIn(joined));
      return;
    }
    const { timesReplaced } = baseOf(projectId);
    const options = { quiet: true, timesReplaced } as const;
    const stored = await api.projects.update(projectId, { [field]: value }, options);
    if (stored && stored.timesReplaced !== timesReplaced) {
      outdated.add(projectId);
      const change = changeOf(baseOf(projectId).value, value);
      if (change) await changeFieldAgain({ projectId, field, change }, value);
    } else useProjects.getState().patchProjectLocal(projectId, { [field]: value });
    bases.set(projectId, { value, timesReplaced });
  }

  function saverOf(projectId: string): ValueSaver<Value> {
    const known = works.get(projectId);
    if (known) return known;
    const saver = valueSaver<Value>(
      (value) => store(projectId, value),
      (state) => {
        const before = saves.getState()[projectId] ?? NOTHING_SAVED;
        saves.setState({ [projectId]: { ...before, ...state } });
        if (state.unsaved === false) void catchUp(projectId);
      },
      tellFailure,
      {
        write(value) {
          const change = changeOf(baseOf(projectId).value, value);
          if (change) writeTypedField({ projectId, field, change });
          else forgetTypedField(projectId, field);
        },
        forget: () => forgetTypedField(projectId, field),
      },
    );
    saver.pause(pauses > 0);
    works.set(projectId, saver);
    return saver;
  }

  function changePauses(by: 1 | -1): void {
    pauses += by;
    for (const saver of works.values()) saver.pause(pauses > 0);
    for (const projectId of outdated) void catchUp(projectId);
  }

  const isBusy = (projectId: string) => pauses > 0 || made.unsaved(projectId) !== undefined;

  async function catchUp(projectId: string): Promise<void> {
    if (!outdated.has(projectId) || isBusy(projectId)) return;
    const project = await api.projects.get(projectId).catch(() => null);
    // What was typed meanwhile is saved first.
    if (!project || isBusy(projectId)) return;
    outdated.delete(projectId);
    bases.set(projectId, baseIn(project));
    useProjects.getState().keepDetail(project);
    takeOver(project);
  }

  onWorkReplaced((projectId) => {
    if (!bases.has(projectId)) return;
    outdated.add(projectId);
    void catchUp(projectId);
  });
  onProjectRemoved((projectId) => {
    works.get(projectId)?.end();
    works.delete(projectId);
    bases.delete(projectId);
    outdated.delete(projectId);
    saves.setState(({ [projectId]: _, ...others }) => others, true);
  });

  const made: FieldSaver<Value> = {
    savedAs: field,
    saves,
    change: (projectId, value, delayMs) => saverOf(projectId).change(value, delayMs),
    unsaved: (projectId) => works.get(projectId)?.unsaved(),
    open(project) {
      const waiting = made.unsaved(project.id);
      if (waiting === undefined) {
        bases.set(project.id, baseIn(project));
        return project[field] ?? undefined;
      }
      if (saves.getState()[project.id]?.failure) made.change(project.id, () => waiting, RETRY_MS);
      return waiting;
    },
    follow(take) {
      takeOver = take;
    },
    async flush(projectId) {
      const meant = [...works].filter(([id]) => projectId === undefined || id === projectId);
      const results = await Promise.all(meant.map(([, saver]) => saver.flush()));
      return results.every(Boolean);
    },
    pause() {
      changePauses(1);
      let isOver = false;
      return () => {
        if (!isOver) changePauses(-1);
        isOver = true;
      };
    },
  };
  saveBeforeLeaving({
    flush: () => made.flush(),
    hasFailed: () => Object.values(saves.getState()).some(({ failure }) => failure !== null),
  });
  return made;
}
