import { messageName, type OperationName } from "../../../../shared/contract.ts";
import type { Project } from "../../../../shared/types/project.ts";
import type { Session } from "../../../../shared/types/session.ts";
import type { AppSettings } from "../../../../shared/types/settings.ts";
import type { SkillManifest } from "../../../../shared/types/skills.ts";
import { seedLocalSkills } from "../seeds/localSkills.ts";
import { type DemoMarketSkill, seedMarketSkills } from "../seeds/marketSkills.ts";
import { seedProjects } from "../seeds/projects.ts";
import { seedSessions } from "../seeds/sessions.ts";
import { readJson, writeJson } from "./storage.ts";
import { readSettings, writeSettings } from "./storedSettings.ts";

export const ACTIVE_SESSION_KEY = "tm.activeSession";

/** A list lies under the name of the operation that answers it. */
export function storedList<T>(operation: OperationName, seed: () => T[] = () => []) {
  const key = `tm.${messageName(operation)}`;
  function read(): T[] {
    const stored = readJson<T[] | null>(key, null);
    if (stored) return stored;
    const seeded = seed();
    writeJson(key, seeded);
    return seeded;
  }
  const write = (list: T[]) => writeJson(key, list);
  return {
    /** Asking this seeds nothing. */
    isStored: () => readJson(key, null) !== null,
    read,
    write,
    change(make: (list: T[]) => T[]): T[] {
      const list = make(read());
      write(list);
      return list;
    },
  };
}

const sessions = storedList("sessions.list", seedSessions);
const projects = storedList("projects.list", seedProjects);
const localSkills = storedList("skills.listLocal", seedLocalSkills);
const marketSkills = storedList("skills.marketTop", seedMarketSkills);

/**
 * Each read is a copy of its own. To change something: read once, change that copy and assign it,
 * with no wait in between.
 */
export const db = {
  get settings(): AppSettings {
    return readSettings();
  },
  set settings(settings: AppSettings) {
    writeSettings(settings);
  },
  get sessions(): Session[] {
    return sessions.read();
  },
  set sessions(list: Session[]) {
    sessions.write(list);
  },
  get projects(): Project[] {
    return projects.read();
  },
  set projects(list: Project[]) {
    projects.write(list);
  },
  get localSkills(): SkillManifest[] {
    return localSkills.read();
  },
  set localSkills(list: SkillManifest[]) {
    localSkills.write(list);
  },
  get marketSkills(): DemoMarketSkill[] {
    return marketSkills.read();
  },
  set marketSkills(list: DemoMarketSkill[]) {
    marketSkills.write(list);
  },
};

export const hasStoredSessions = sessions.isStored;

export function setActiveSession(id: string): void {
  if (id) localStorage.setItem(ACTIVE_SESSION_KEY, id);
}
