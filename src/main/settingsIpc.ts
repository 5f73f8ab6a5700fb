import { handle } from "./handlers.ts";
import { testProvider } from "./services/models/providerTest.ts";
import { exportProject } from "./services/projects/exportProject.ts";
import {
  createProject,
  getProject,
  listProjects,
  removeProject,
  updateChapter,
  updateProject,
} from "./services/projects/projects.ts";
import {
  createSession,
  getSession,
  listSessions,
  removeSession,
  renameSession,
  setSessionProject,
} from "./services/sessions.ts";
import { PROVIDER_PRESETS } from "./services/settings/providerPresets.ts";
import { getSettings, setSettings } from "./services/settings/settings.ts";

export function registerSettingsIpc(): void {
  handle("settings", {
    get: getSettings,
    set: setSettings,
    listPresets: () => [...PROVIDER_PRESETS],
    testProvider,
  });
  handle("sessions", {
    list: listSessions,
    get: getSession,
    create: createSession,
    remove: removeSession,
    rename: renameSession,
    setProject: setSessionProject,
  });
  handle("projects", {
    list: listProjects,
    get: getProject,
    create: createProject,
    update: updateProject,
    remove: removeProject,
    updateChapter,
    exportProject,
  });
}
