import { createStore, type StoreApi } from "zustand/vanilla";
import type { Project } from "../../../../shared/types/project.ts";
import { api } from "../../api/bridge.ts";
import type { TextHome } from "../../widgets/textHome.ts";
import { changeOf } from "../typed/recordChange.ts";
import { holdField, letFieldGo } from "../typed/typedRecords.ts";
import { saveBeforeLeaving } from "./leaving.ts";
import { type EditableField, onProjectRemoved, useProjects } from "./projects.ts";
import { type SaveState, type ValueSaver, valueSaver } from "./valueSaver.ts";

export interface FieldSaver<V> extends TextHome {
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
  open(project: Project): V | undefined;
  /**
   * Sends what is unsaved, of one project or of all, before it returns: what is read from the core
   * afterwards has it. Answers whether all of it is stored.
   */
  flush(projectId?: string): Promise<boolean>;
  /** No save takes a frame of a gesture, until the function returned is called. */
  hold(): () => void;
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

/**
 * Keeps one field of every project, of which it is the only writer. A failure is told once, then it
 * stands in `saves` until a save succeeds.
 */
export function fieldSaver<F extends EditableField>(
  field: F,
  tellFailure: (message: string) => void,
): FieldSaver<NonNullable<Project[F]>> {
  type Value = NonNullable<Project[F]>;
  const saves = createStore<Record<string, SaveState>>(() => ({}));
  const works = new Map<string, ValueSaver<Value>>();
  let holds = 0;

  function saverOf(projectId: string): ValueSaver<Value> {
    const known = works.get(projectId);
    if (known) return known;
    const saver = valueSaver<Value>(
      async (value) => {
        await api.projects.update(projectId, { [field]: value }, { quiet: true });
        useProjects.getState().patchProjectLocal(projectId, { [field]: value });
      },
      (state) => {
        const before = saves.getState()[projectId] ?? NOTHING_SAVED;
        saves.setState({ [projectId]: { ...before, ...state } });
      },
      tellFailure,
      {
        hold(value) {
          const stored = useProjects.getState().details[projectId]?.[field];
          const change = changeOf(stored, value);
          if (change) holdField({ projectId, field, change });
          else letFieldGo(projectId, field);
        },
        letGo: () => letFieldGo(projectId, field),
      },
    );
    saver.hold(holds > 0);
    works.set(projectId, saver);
    return saver;
  }

  function changeHolds(by: 1 | -1): void {
    holds += by;
    for (const saver of works.values()) saver.hold(holds > 0);
  }

  onProjectRemoved((projectId) => {
    works.get(projectId)?.end();
    works.delete(projectId);
    saves.setState(({ [projectId]: _, ...others }) => others, true);
  });

  const made: FieldSaver<Value> = {
    keptAs: field,
    saves,
    change: (projectId, value, delayMs) => saverOf(projectId).change(value, delayMs),
    unsaved: (projectId) => works.get(projectId)?.unsaved(),
    open(project) {
      const waiting = made.unsaved(project.id);
      if (waiting === undefined) return project[field] ?? undefined;
      if (saves.getState()[project.id]?.failure) made.change(project.id, () => waiting, RETRY_MS);
      return waiting;
    },
    async flush(projectId) {
      const meant = [...works].filter(([id]) => projectId === undefined || id === projectId);
      const results = await Promise.all(meant.map(([, saver]) => saver.flush()));
      return results.every(Boolean);
    },
    hold() {
      changeHolds(1);
      let isOver = false;
      return () => {
        if (!isOver) changeHolds(-1);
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
