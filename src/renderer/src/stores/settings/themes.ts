import { Moon, Sun } from "lucide-react";

/** The themes as the creator chooses among them. */
export const THEMES = [
  { theme: "dark", label: "深色", hint: "创作推荐", icon: Moon },
  { theme: "light", label: "浅色", hint: "纸白阅读", icon: Sun },
] as const;
