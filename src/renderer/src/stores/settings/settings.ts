import { create } from "zustand";
import { messageOf } from "../../../../shared/messageOf.ts";
import type { AppSettings, ProviderPreset } from "../../../../shared/types/settings.ts";
import { api } from "../../api/bridge.ts";
import { writeStored } from "../../browser/uiStorage.ts";
import { applyTheme } from "../ui/ui.ts";
import { chooseModel } from "./channelChanges.ts";

/** What is to be saved, made from the settings as they are when its turn has come. */
export type SettingsChange = (settings: AppSettings) => Partial<AppSettings>;

interface SettingsStore {
  /** As the core last answered them. */
  settings: AppSettings | null;
  presets: ProviderPreset[];
  loading: boolean;
  /** Why the last save that failed did. */
  saveFailure: string;
  load: () => Promise<void>;
  /** Saves some fields and answers whether the core did. A failed save changes nothing. */
  patch: (fields: Partial<AppSettings>) => Promise<boolean>;
  /**
   * The way to change channels: the list is saved whole, and the core changes it too. Changes wait
   * for one another, so that none undoes the one before.
   */
  updateProviders: (change: SettingsChange) => Promise<boolean>;
  /** Makes a text model the one in use, on the channel that offers it. */
  chooseModel: (model: string) => Promise<boolean>;
  /** Whether a folder was chosen and saved. */
  pickSkillsDir: () => Promise<boolean>;
}

let lastUpdate: Promise<unknown> = Promise.resolve();

export const useSettings = create<SettingsStore>((set, get) => ({
  settings: null,
  presets: [],
  loading: true,
  saveFailure: "保存失败，请重试",

  load: async () => {
    set({ loading: true });
    try {
      const [settings, presets] = await Promise.all([
        api.settings.get(),
        api.settings.listPresets(),
      ]);
      applyTheme(settings.theme);
      set({ settings, presets });
    } catch {
      // The screens go on with what they had.
    }
    set({ loading: false });
  },

  patch: async (fields) => {
    try {
      const settings = await api.settings.set(fields);
      if (fields.theme) {
        applyTheme(fields.theme);
        // The boot page paints the next start with it.
        writeStored("tm.theme", fields.theme);
      }
      set({ settings });
      return true;
    } catch (error) {
      // The screens go on showing what is saved.
      set({ saveFailure: messageOf(error, "保存失败，请重试") });
      return false;
    }
  },

  updateProviders: (change) => {
    const update = lastUpdate.then(async () => {
      const settings = await api.settings.get().catch(() => null);
      return settings !== null && get().patch(change(settings));
    });
    lastUpdate = update.catch(() => {});
    return update;
  },

  chooseModel: (model) => get().updateProviders(chooseModel(model)),

  pickSkillsDir: async () => {
    const skillsDir = await api.app.pickDirectory();
    return skillsDir !== null && get().patch({ skillsDir });
  },
}));
