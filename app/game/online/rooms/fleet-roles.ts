/** The pilot's role in the fleet. It changes the ship's values in every run, also alone. */
import { html, type TemplateResult } from "lit-html";
import { ops, wrap } from "../../core/operations";
import { addBonuses } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { isUnlocked } from "../../core/state/unlocks";
import { type FleetRole, type FleetRoleId, ROLE_STATS } from "../../core/tables";

export const FLEET_ROLES = Object.entries(ROLE_STATS) as [FleetRoleId, FleetRole][];

/**
 * A stored value that matches no known id, or none at all, gives "vanguard", so looking the result
 * up in ROLE_STATS finds an entry.
 */
export function currentRole(): FleetRoleId {
  return FLEET_ROLES.find(([id]) => id === progress.shipRole)?.[0] ?? "vanguard";
}

/** For a role select. A new role takes effect at once, also in a run. */
export function chooseRole(event: Event): void {
  // Set before the calls below, since roleCard reads it back through currentRole.
  progress.shipRole = (event.target as HTMLSelectElement).value;
  ops.saveProgress();
  ops.updateHud();
  ops.renderMenus();
}

// Looks the role up on each call, so a change needs no new registration. The bonus doesn't depend
// on the unlock that the card waits for.
wrap("getRunModuleBonuses", "fleet-roles", (next) => () => addBonuses(next(), ROLE_STATS[currentRole()]));

wrap("menuCards", "fleet-roles", (next) => (page) => {
  const cards = next(page);
  return page === "play" && isUnlocked("routes") ? [...cards, roleCard()] : cards;
});

function roleCard(): TemplateResult {
  const role = currentRole();
  // On the first render, .value is set before the options exist, so ?selected makes the choice
  // then.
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
