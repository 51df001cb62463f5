/** The interface between the page and the game's desktop window. In a browser, `virizaShell` is undefined. */

export interface WindowState {
  fullscreen: boolean;
  resizable: boolean;
}

/** The setters return the new value, which is unchanged if the window refused. None of these functions throw. */
export interface DesktopShell {
  /** Closes the window and ends the game. */
  quitApp(): void;
  /** Opens a link in the default browser. False if the game isn't allowed to open it. */
  openExternal(link: string): Promise<boolean>;
  getWindowState(): Promise<WindowState>;
  setFullscreen(wanted: unknown): Promise<boolean>;
  setResizable(wanted: unknown): Promise<boolean>;
  readonly softwareRendering: boolean;
  /**
   * Calls `react` once an update has been downloaded, or at once if it already has. Returns a function that
   * unsubscribes.
   */
  onUpdateReady(react: (update: { version: string }) => void): () => void;
  installUpdate(): Promise<boolean>;
  /** Returns a function that unsubscribes. */
  onWindowStateChanged(react: (state: WindowState) => void): () => void;
}

declare global {
  var virizaShell: DesktopShell | undefined;
}
