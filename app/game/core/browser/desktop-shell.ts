/** What the game's own window on a desktop does for the page. Elsewhere there is no `virizaShell`, and the page helps itself. */

export interface WindowState {
  fullscreen: boolean;
  resizable: boolean;
}

/** Changes answer with what has come of them. Nothing throws: a refusal is an answer, too. */
export interface DesktopShell {
  /** Closes the window and ends the game. */
  quitApp(): void;
  /** Opens a link in the system's browser; false for one that the game has no business with. */
  openExternal(link: string): Promise<boolean>;
  getWindowState(): Promise<WindowState>;
  setFullscreen(wanted: unknown): Promise<boolean>;
  setResizable(wanted: unknown): Promise<boolean>;
  readonly softwareRendering: boolean;
  /** Tells of an update that has been downloaded, also before the call. The result ends that. */
  onUpdateReady(react: (update: { version: string }) => void): () => void;
  installUpdate(): Promise<boolean>;
  /** Follows the window's size and state. The result ends that. */
  onWindowStateChanged(react: (state: WindowState) => void): () => void;
}

declare global {
  var virizaShell: DesktopShell | undefined;
}
