export interface AppInfo {
  version: string;
  shellVersion: string;
  runtimeVersion: string;
  engineVersion: string;
  userDataDir: string;
  skillsDir: string;
  platform: string;
  /** The engine keeps the system's title bar, so the page draws no window buttons. */
  systemFrame: boolean;
  /** Without a key store of the system, keys and logins last for one run only. */
  keepsSecrets: boolean;
}
