/** The pilot's card with level and build, and the card for choosing a route, on the "Pilot & routes" page. */
import { html, nothing, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { type BuilderStats, getBuilderStats } from "../../combat/ships/builder-stats";
import { cssColour } from "../../core/browser/css-colour";
import { getHero, getPilotLevel, getWeapon, getWeaponLevel } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { CAMPAIGN_ROUTES } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { getMega, xpForLevel } from "../../progression/pilot/growth";
import { titleLabel } from "../../progression/pilot/owned-rewards";
import { pickedRoute, selectMegaRoute } from "../../progression/pilot/picked-route";
import { currentRoute } from "../../progression/record/menu-header";
import { turntableView } from "./ship-turntable";

/** Groups digits from five digits on: 1260, but 12,600. */
const NUMBER = new Intl.NumberFormat("en-US", { useGrouping: "min2", maximumFractionDigits: 0 });

/**
 * Puts together the ship, weapon, level and build as they are at the moment of drawing. It changes
 * no state, so each redraw of the menu can call it again.
 */
export function pilotCard(): TemplateResult {
  const ship = getHero();
  const weapon = getWeapon();
  const level = getPilotLevel();
  // The price of the level after the current one: a pilot at level 3 sees the XP for level 4. The
  // bar is the plain ratio, so 630 of 1260 XP fill half of it.
  const nextLevelXp = xpForLevel(level + 1);
  const { materials, buildName } = getMega();
  const build = getBuilderStats();
  // Pilots without a chosen title pass an empty text. If no label comes back, the line is left
  // out.
  const title = titleLabel(progress.title ?? "");
  return html`<section id="virizaMegaPanel" tabindex="0" aria-label="Pilot Progression" style=${styleMap({ "--c": cssColour(ship.accent) })}>
    <header class="dv-stage">
      ${turntableView(ship)}
      <div class="dv-stage-words">
        <p class="dv-kicker">Pilot Progression</p>
        <h2>${progress.playerName}</h2>
        ${title ? html`<p class="pilot-title">${title}</p>` : nothing}
        <p class="pilot-level">Level <b>${level}</b></p>
        <div class="dv-bar"><i style=${styleMap({ width: `${(100 * progress.pilotXp) / nextLevelXp}%` })}></i></div>
        <p class="pilot-xp">${NUMBER.format(progress.pilotXp)} / ${NUMBER.format(nextLevelXp)} XP</p>
      </div>
    </header>
    <dl class="pilot-facts">
      ${fact("Ship", ship.name, `${weapon.name} · Lv ${getWeaponLevel(weapon.id)}`)}
      ${fact("Current Route", currentRoute()?.name ?? "Safe Drift", run.gameRunning ? "This run" : "Next run")}
      ${fact("Materials", NUMBER.format(materials))}
      ${fact("Build", buildName, build.label)}
      ${fact("Ship Builder Gameplay Stats", formatStats(build))}
    </dl>
    <p class="pilot-note">
      This update adds pilot XP, ship mastery tracking, materials, build stats, and safer save tools while keeping your
      current local profile.
    </p>
  </section>`;
}

/**
 * Speed and heat are shown as full ratios, damage as an addition. A speed of 1.1, armor of -4.6,
 * damage of 0.08 and heat of 0.95 give "Speed 110% | Armor -5 | Damage +8% | Heat 95%".
 */
function formatStats({ speed, armor, damage, heat }: BuilderStats): string {
  const percent = (ratio: number) => `${Math.round(100 * ratio)}%`;
  // Rounded before the sign is chosen, so that both fit together: -0.4 becomes "+0" and not "-0".
  const points = Math.round(armor);
  return [
    `Speed ${percent(speed)}`,
    `Armor ${points < 0 ? "" : "+"}${points}`,
    `Damage +${percent(damage)}`,
    `Heat ${percent(heat)}`,
  ].join(" | ");
}

/**
 * Without a detail, the small second line is left out, as for the materials.
 */
function fact(name: string, value: string, detail = ""): TemplateResult {
  return html`<div>
    <dt>${name}</dt>
    <dd>${value}${detail ? html`<small>${detail}</small>` : nothing}</dd>
  </div>`;
}

/**
 * An extra choice in front of the campaign's routes. Its id has to equal the fallback in
 * `routesCard`, so that this button is the pressed one while no route is picked.
 */
const BY_SECTOR = { id: "", name: "By sector", description: "Each sector's own route, as the campaign map shows it." };

export function routesCard(): TemplateResult {
  // Read again at each drawing, so the pressed button follows the stored choice and not the last
  // click.
  const selected = pickedRoute()?.id ?? "";
  return html`<section id="virizaMegaRoutePanel" class="dv-card">
    <h3>Campaign Route Map</h3>
    <div class="pilot-routes">
      ${[BY_SECTOR, ...CAMPAIGN_ROUTES].map(
        ({ id, name, description }) => html`<button
          type="button"
          data-mega-route=${id}
          aria-pressed=${id === selected}
          @click=${() => select(id)}
        >
          <b>${name}</b>${description}
        </button>`,
      )}
    </div>
    <p class="pilot-note">
      Route choice is saved and applied to the next run when the game route system is available.
    </p>
  </section>`;
}

/**
 * Draws nothing itself: `aria-pressed` changes with the next redraw of the menu.
 */
function select(id: string): void {
  playUiSound("select");
  selectMegaRoute(id);
}
