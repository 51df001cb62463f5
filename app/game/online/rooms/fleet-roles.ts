/** The pilot's role in the fleet: it changes the ship in every run, and the room is told of the way that the run takes. */
import { html, type TemplateResult } from "lit-html";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { services } from "../../core/services";
import { addBonuses } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { Modifiers } from "../../core/state/records";
import { run } from "../../core/state/run";
import { isOpen } from "../../core/state/unlocks";
import { type FleetRole, type FleetRoleId, ROLE_STATS } from "../../core/tables";
import { send } from "./online-client";

export const FLEET_ROLES = Object.entries(ROLE_STATS) as [FleetRoleId, FleetRole][];

export function currentRole(): FleetRoleId {
  return FLEET_ROLES.find(([id]) => id === progress.shipRole)?.[0] ?? "vanguard";
}

/** Takes a role; in a run it acts at once. */
export function chooseRole(event: Event): void {
  progress.shipRole = (event.target as HTMLSelectElement).value;
  ops.saveProgress();
  ops.updateHud();
  ops.renderMenus();
}

/** The fight asks for it at every shot: it is put together once for each module and role. */
const merged = { kept: null as Readonly<Modifiers> | null, role: "", bonuses: {} as Readonly<Modifiers> };

wrap("getRunModuleBonuses", "fleet-roles", (next) => () => {
  const kept = next();
  const role = currentRole();
  if (merged.kept !== kept || merged.role !== role) {
    Object.assign(merged, { kept, role, bonuses: addBonuses({ ...kept }, ROLE_STATS[role]) });
  }
  return merged.bonuses;
});

/** A run's first sector comes quietly; each further one is behind the squad. */
on("sectorShown", (_index, quiet) => {
  if (!quiet) send({ type: "complete-wave" });
});

/** The room hears of the way as it is picked. */
on("checkpointDrawn", () => {
  if (run.selectedRouteId) services.virizaOnlineCoopV48?.chooseRoute(run.selectedRouteId);
});

wrap("menuCards", "fleet-roles", (next) => (page) => {
  const cards = next(page);
  return page === "play" && isOpen("routes") ? [...cards, roleCard()] : cards;
});

function roleCard(): TemplateResult {
  const role = currentRole();
  return html`<div class="dv-play-extras">
    <section id="virizaRoleBriefing" class="play-extra">
      <label class="dv-row">
        <h3>Fleet Role</h3>
        <select id="virizaRoleSelect" .value=${role} @change=${chooseRole}>
          ${FLEET_ROLES.map(([id, { name }]) => html`<option value=${id} ?selected=${id === role}>${name}</option>`)}
        </select>
      </label>
      <p id="virizaRoleDescription">${ROLE_STATS[role].description}</p>
    </section>
  </div>`;
}
