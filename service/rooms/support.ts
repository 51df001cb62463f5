/** Fleet support: once a minute, each pilot can help the whole squad in the way of their role. */
import type { SupportEffect } from "../../app/game/core/online-messages.ts";
import type { FleetRoleId } from "../../app/game/core/tables/fleet-roles.data.ts";
import { isFlying, type Pilot, type Room, sendTo } from "./room.ts";
import { bombardWeeklyBoss } from "./weekly.ts";

/**
 * Handles a pilot's call for support: it either tells the caller how long to wait, or announces
 * the effect of their role to all who fly. The effects are only sent from here, except that
 * artillery also damages the weekly boss directly.
 */
const COOLDOWN_MS = 60_000;
/** Two calls within this time make a team combo. */
const COMBO_MS = 4000;

const EFFECTS: Record<FleetRoleId, SupportEffect> = {
  vanguard: { id: "vanguard-support", label: "Focused fire", damageMultiplier: 1.25, durationMs: 12_000 },
  guardian: { id: "guardian-support", label: "Fleet shield", damageReduction: 0.72, durationMs: 12_000 },
  engineer: { id: "engineer-support", label: "Repair drones", carrierRepair: 200 },
  artillery: { id: "artillery-support", label: "Boss barrage", damageMultiplier: 1.35, durationMs: 8000 },
};

export function callSupport(room: Room, pilot: Pilot, now: number): void {
  if (!isFlying(pilot)) return;
  // 45 s after the last call, 15,000 ms remain.
  const remainingMs = pilot.supportUsedAt + COOLDOWN_MS - now;
  if (remainingMs > 0) {
    sendTo(room, [pilot], { type: "support-cooldown", remainingMs });
    return;
  }
  // Refused calls don't get here, so they don't prolong the wait.
  pilot.supportUsedAt = now;
  const squad = room.pilots.filter(isFlying);
  sendTo(room, squad, { type: "support-used", playerName: pilot.name, effect: EFFECTS[pilot.role] });
  if (pilot.role === "artillery") bombardWeeklyBoss(room, now);
  // The caller's own time was just set and would match, so it is excluded.
  const partner = squad.find((other) => other !== pilot && now - other.supportUsedAt <= COMBO_MS);
  if (partner) sendTo(room, squad, { type: "team-combo", names: [partner.name, pilot.name] });
}
