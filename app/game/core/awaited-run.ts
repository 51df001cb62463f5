/** Stand-ins for the welcome screen, until its room is built. */
import { awaited } from "./operations";

// The welcome screen

declare module "./operations" {
  interface Operations {
    /** Whether a pilot may play under their name; asks for one if not. */
    ensurePilotName(): boolean;
    /** The same for the welcome screen's buttons. */
    ensurePilotNameFromWelcome(): boolean;
    /** Brings the welcome screen in line with the record. */
    updateWelcomeMenuState(): void;
    /** Hides the welcome screen; false while the pilot has no name. */
    dismissWelcomeScreen(): boolean;
    /** Asks the desktop window to close. */
    quitGame(): void;
  }
}

awaited("ensurePilotName", () => true);
awaited("ensurePilotNameFromWelcome", () => true);
awaited("updateWelcomeMenuState", () => {});
awaited("dismissWelcomeScreen", () => true);
awaited("quitGame", () => {});
