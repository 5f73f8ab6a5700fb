import type { PushEvent, PushEvents } from "../../shared/contract.ts";

/** The operating system's string encryption. */
export interface StringEncryption {
  available(): boolean;
  encrypt(text: string): Buffer;
  decrypt(sealed: Buffer): string;
}

export interface SaveDialogOptions {
  title: string;
  fileName: string;
  /** One file type: its extension without the dot and the name that the dialog shows. */
  filter: { name: string; extension: string };
}

export interface AppWindow {
  minimize(): Promise<void>;
  /** The maximised state after the change. */
  toggleMaximize(): Promise<boolean>;
  isMaximized(): Promise<boolean>;
  /**
   * Done when the page is gone and its last calls are answered; `onClosed` comes first. With text
   * that isn't saved the page may have the creator asked, who may stay: then it is never done.
   */
  close(): Promise<void>;
  /** Closes for a process that has to end: nobody is asked, or has time to answer. */
  closeUnasked(): Promise<void>;
  /** Puts a text on the system's clipboard; fails when the system refuses. */
  writeClipboard(text: string): Promise<void>;
  push<E extends PushEvent>(event: E, payload: PushEvents[E]): void;
}

/** What the window may ask of the core. */
export interface WindowHost {
  invoke(operation: string, args: unknown[]): Promise<unknown>;
  onMaximizedChange(maximized: boolean): void;
  onClosed(): void;
}

/** Everything that the core needs of the desktop around it. */
export interface Platform {
  os: "darwin" | "win32" | "linux";
  userDataDir: string;
  /** The user's own folder. */
  homeDir: string;
  versions: { shell: string; runtime: string; engine: string };
  systemFrame: boolean;
  /** Comes when the system's key store has answered, which may take as long as a person does. */
  encryption: Promise<StringEncryption>;
  /**
   * Opens an http or https address in the system browser, and fails with a sentence when that can't
   * be done; other addresses are refused before.
   */
  openExternal(url: string): Promise<void>;
  pickDirectory(title: string): Promise<string | null>;
  pickSaveFile(options: SaveDialogOptions): Promise<string | null>;
  openWindow(host: WindowHost): Promise<AppWindow>;
}
