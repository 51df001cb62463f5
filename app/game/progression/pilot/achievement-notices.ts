/** Shows notices of new achievements, one at a time, once nothing covers them and the training coach isn't speaking. */

import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { playLevelUpSound } from "../../engine/audio/interface-sounds";
import { type AchievementRow, TITLES, TRAILS } from "./achievements.data";
import { canShowNotices } from "./can-show-notices";

const SHOWN_MS = 4200;
const GAP_MS = 400;

const queue: string[] = [];
/** When the last notice has disappeared. */
let nextNoticeAt = 0;

const add = (name: string, rewards: string[]) =>
  queue.push(`Achievement unlocked: ${name}\n${rewards.filter(Boolean).join(" · ")}`);

export function queueAchievementNotice({ name, reward: { coins, title, trail } }: AchievementRow): void {
  add(name, [
    `+${coins} coins`,
    title ? `title "${TITLES[title]}"` : "",
    trail ? `${TRAILS[trail].name} shot trail` : "",
  ]);
}

export function queuePastAchievementsNotice(count: number, coins: number): void {
  add(`${count} achievement${count === 1 ? "" : "s"} from your past flights`, [`+${coins} coins`]);
}

/** Called in every frame. */
export function showNextNotice(now: number): void {
  if (queue.length === 0 || now < nextNoticeAt || !canShowNotices()) return;
  if (services.virizaOnboarding?.busy() || services.virizaBootScreen?.visible()) return;
  nextNoticeAt = now + SHOWN_MS + GAP_MS;
  ops.showMegaToast(queue.shift() as string, "achievement", { id: "achToast", ms: SHOWN_MS });
  playLevelUpSound(1);
}
