/** Stand-in for the desktop window, until it is built. */
import { awaited } from "./operations";

declare module "./operations" {
  interface Operations {
    /** Asks the desktop window to close. */
    quitGame(): void;
  }
}

awaited("quitGame", () => {});
