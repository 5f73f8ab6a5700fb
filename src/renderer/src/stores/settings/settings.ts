import { create } from "zustand";
import type { AppSettings, ProviderPreset } from "../../../../shared/types/settings.ts";
import { api } from "../../api/bridge.ts";
import { writeStored } from "../../browser/uiStorage.ts";
import { applyTheme } from "../ui/ui.ts";

interface SettingsStore {
  /** As the core last answered them. */
  settings: AppSettings | null;
  presets: ProviderPreset[];
  loading: boolean;
  load: () => Promise<void>;
  /** Saves some fields. A failed save changes nothing and isn't reported. */
  patch: (fields: Partial<AppSettings>) => Promise<void>;
  pickSkillsDir: () => Promise<void>;
}

export const useSettings = create<SettingsStore>((set, get) => ({
  settings: null,
  presets: [],
  loading: true,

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
    } catch {
      // The screens go on showing what is saved.
    }
  },

  pickSkillsDir: async () => {
    const skillsDir = await api.app.pickDirectory();
    if (skillsDir !== null) await get().patch({ skillsDir });
  },
}));
