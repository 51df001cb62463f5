/** Stand-ins for scoreboard and daily goals, until their rooms are built. */
import { awaited } from "./operations";

// Scoreboard and daily goals

declare module "./operations" {
  interface Operations {
    /** Fetches the scoreboard and draws it; it never rejects. */
    refreshScoreboard(): Promise<void>;
    /** Draws the scoreboard. */
    renderScoreboard(): void;
    /** Looks whether a daily or weekly goal is reached. */
    checkDailyChallenge(): void;
  }
}

awaited("refreshScoreboard", async () => {});
awaited("renderScoreboard", () => {});
awaited("checkDailyChallenge", () => {});
