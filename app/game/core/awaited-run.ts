/** Stand-ins for the pilot's sign-in and the desktop window, until their rooms are built. */
import { awaited } from "./operations";

// Sign-in and desktop window

declare module "./operations" {
  interface Operations {
    /** Whether a pilot may play under their name; asks for one if not. */
    ensurePilotName(): boolean;
    /** Asks the desktop window to close. */
    quitGame(): void;
  }
}

awaited("ensurePilotName", () => true);
awaited("quitGame", () => {});
