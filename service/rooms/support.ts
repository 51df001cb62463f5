/** Fleet support: what each role can do for the whole squad, once a minute. */
import type { Role } from "./messages.ts";
import { isFlying, type Pilot, type Room, tell } from "./room.ts";
import { bombardBoss } from "./weekly.ts";

const RECHARGE_MS = 60_000;
/** Two calls within so many ms make a team combo. */
const COMBO_MS = 4000;

/** What the pages apply: factors on weapons and on damage taken, points for the carrier. */
const EFFECTS: Record<Role, object> = {
  vanguard: { id: "vanguard-support", label: "Focused fire", damageMultiplier: 1.25, durationMs: 12_000 },
  guardian: { id: "guardian-support", label: "Fleet shield", damageReduction: 0.72, durationMs: 12_000 },
  engineer: { id: "engineer-support", label: "Repair drones", carrierRepair: 200 },
  artillery: { id: "artillery-support", label: "Boss barrage", damageMultiplier: 1.35, durationMs: 8000 },
};

export function callSupport(room: Room, pilot: Pilot, now: number): void {
  if (!isFlying(pilot)) return;
  const remainingMs = pilot.supportAt + RECHARGE_MS - now;
  if (remainingMs > 0) {
    tell(room, [pilot], { type: "support-cooldown", remainingMs });
    return;
  }
  pilot.supportAt = now;
  const squad = room.pilots.filter(isFlying);
  tell(room, squad, { type: "support-used", playerName: pilot.name, effect: EFFECTS[pilot.role] });
  if (pilot.role === "artillery") bombardBoss(room, now);
  const partner = squad.find((other) => other !== pilot && now - other.supportAt <= COMBO_MS);
  if (partner) tell(room, squad, { type: "team-combo", names: [partner.name, pilot.name] });
}
