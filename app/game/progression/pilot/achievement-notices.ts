/**
 * Tells of achievements, one at a time. They wait while the coach speaks, at a checkpoint, under a dialog
 * and until the page is open.
 */

import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { playLevelUpSound } from "../../engine/audio/interface-sounds";
import { type AchievementRow, TITLES, TRAILS } from "./achievements.data";
import { areNoticesInSight } from "./notices-in-sight";

const SHOWN_MS = 4200;
const GAP_MS = 400;

const waiting: string[] = [];
/** When the last one has gone. */
let freeAt = 0;

const add = (name: string, rewards: string[]) =>
  waiting.push(`Achievement unlocked: ${name}\n${rewards.filter(Boolean).join(" · ")}`);

export function tellOfAchievement({ name, reward: { coins, title, trail } }: AchievementRow): void {
  add(name, [
    `+${coins} coins`,
    title ? `title "${TITLES[title]}"` : "",
    trail ? `${TRAILS[trail].name} shot trail` : "",
  ]);
}

export function tellOfPastFlights(count: number, coins: number): void {
  add(`${count} achievement${count === 1 ? "" : "s"} from your past flights`, [`+${coins} coins`]);
}

/** One look in each drawn frame. */
export function tellNext(now: number): void {
  if (waiting.length === 0 || now < freeAt || !areNoticesInSight()) return;
  if (services.virizaOnboarding?.busy() || services.virizaBootScreen?.visible()) return;
  freeAt = now + SHOWN_MS + GAP_MS;
  ops.showMegaToast(waiting.shift() as string, "achievement", { id: "achToast", ms: SHOWN_MS });
  playLevelUpSound(1);
}
