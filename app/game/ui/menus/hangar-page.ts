/** The Hangar page: all ships, and the ratings, abilities and upgrades of the selected one. */
import { html, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { handling } from "../../combat/flight/hull-handling";
import { SHIPS } from "../../combat/ships/designs";
import { cssColour } from "../../core/browser/css-colour";
import { ops } from "../../core/operations";
import { publish, services } from "../../core/services";
import { getHero, getUnlockedShipSkills, getWeapon, getWeaponLevel } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { formatScore, HEROES, type HeroRow, SHIP_SKILL_NODES, type ShipSkillNode } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { type IconName, icon } from "./icons";
import { chooseShip, unlockShipSkill } from "./purchases";
import { ownShipPicture } from "./ship-picture";
import { shipRatings } from "./ship-ratings";
import { turntable, turntableView } from "./ship-turntable";

/**
 * Keyed by the id of the upgrade node. An id without an entry gets the "hull" icon in skill().
 */
const SKILL_ICONS: Readonly<Record<string, IconName>> = {
  reactor: "power",
  autocast: "radar",
  survival: "armor",
  carrier: "drone",
  mastery: "trophy",
};

/**
 * The id of the ship being looked at, which can differ from the ship in use. While it is empty or
 * matches no row, the page shows the pilot's own ship. It lives in this module and isn't saved.
 */
let selected = "";

/**
 * Looking at a ship doesn't change the active one; that takes the "Fly this ship" button. The id
 * must be set before the redraw, because hangarCard reads it while drawing.
 */
function select(id: string): void {
  selected = id;
  playUiSound("select");
  ops.renderMenus();
}

/**
 * Adds the key to the shared Services interface, so that publish and the readers of services are
 * type-checked. It has no effect at run time.
 */
declare module "../../core/services" {
  interface Services {
    virizaHangar: { version: string; render(): void; ratings: typeof shipRatings; viewer: typeof turntable };
  }
}

publish("virizaHangar", {
  version: "1.3.1",
  // The arrow function looks up renderMenus at each call, so it uses whatever ops holds by then,
  // not what it held when this module loaded.
  render: () => ops.renderMenus(),
  ratings: shipRatings,
  viewer: turntable,
});

/**
 * Rows are compared by identity, so getHero() has to return an object out of HEROES for the
 * "Active" mark to appear in the list.
 */
export function hangarCard(): TemplateResult {
  const own = getHero();
  const shown = HEROES.find((row) => row.id === selected) ?? own;
  return html`<div class="dv-split">
    <div class="dv-list" role="group" aria-label="Ships">${HEROES.map((row) => listItem(row, row === shown, row === own))}</div>
    ${detail(shown, shown === own)}
  </div>`;
}

/**
 * Draws one pip per node of SHIP_SKILL_NODES, lit where this ship owns the node. The label states
 * the same count in words, because the pips themselves hold no text.
 */
function listItem(ship: HeroRow, isShown: boolean, isOwn: boolean): TemplateResult {
  const unlocked = getUnlockedShipSkills(ship.id);
  return html`<button
    type="button"
    class="dv-list-item"
    data-hero=${ship.id}
    aria-pressed=${isShown}
    style=${styleMap({ "--c": cssColour(ship.accent) })}
    @click=${() => select(ship.id)}
  >
    <img src=${ownShipPicture(ship)} alt="" loading="lazy" />
    <span>
      ${isOwn ? html`<em class="own">Active</em>` : ""}<b>${ship.name}</b>
      <span class="dv-pips" role="img" aria-label="${unlocked.length} of ${SHIP_SKILL_NODES.length} upgrades">
        ${SHIP_SKILL_NODES.map(({ id }) => html`<i class=${unlocked.includes(id) ? "lit" : ""}></i>`)}
      </span>
      <small>${ship.theme} · ${ship.ability.name}</small>
    </span>
  </button>`;
}

/**
 * Everything here describes the ship passed in, except for the weapon. The ability paragraph is
 * left out when the abilities service is absent or has no entry for this ship.
 */
function detail(ship: HeroRow, isOwn: boolean): TemplateResult {
  const ratings = shipRatings(ship);
  const unlocked = getUnlockedShipSkills(ship.id);
  // Splits the text at its first colon into a label and a description: "Pulse: hits all" gives
  // "Pulse" and "hits all". Without a colon the label falls back to "Auto-cast" and the whole text
  // is the description. The description's first letter is made a capital below, since it may have
  // stood in mid-sentence.
  const [, autoCast = "Auto-cast", autoCastText = ""] = /^(?:(.*?):)?\s*(.*)$/s.exec(ship.ability.autoCast) ?? [];
  const signature = services.VirizaAbilitiesV2?.get(ship.id);
  const { text: flight } = handling(ship.id);
  // The call takes no ship, so the weapon and level shown stay the same whichever ship is being
  // viewed.
  const weapon = getWeapon();
  return html`<div class="dv-detail" style=${styleMap({ "--c": cssColour(ship.accent) })}>
    <header class="dv-stage">
      ${turntableView(ship)}
      <div class="dv-stage-words">
        <p class="dv-kicker">${ship.theme} class</p>
        <h2>${ship.name}</h2>
        <p class="dv-note">${SHIPS[ship.id].name} hull</p>
        <ul class="dv-facts">
          <li>${weapon.name} · Lv ${getWeaponLevel(weapon.id)}</li>
          <li>${unlocked.length}/${SHIP_SKILL_NODES.length} upgrades</li>
          <li title="How this ship flies">${flight}</li>
        </ul>
      </div>
      <p class="dv-stage-hint">Drag to rotate</p>
    </header>
    <div class="dv-stage-foot">
      <p class="dv-desc hgr-desc">${ship.description}</p>
      <p class="dv-ship-lore hgr-lore">${ship.log}</p>
      <div class="dv-actions">
        <button type="button" class="dv-btn primary" ?disabled=${isOwn} @click=${() => fly(ship.id)}>
          ${isOwn ? html`${icon("check")} Active ship` : "Fly this ship"}
        </button>
        <button type="button" class="dv-btn" @click=${() => ops.openMenuPage("colors")}>${icon("palette")} Paint</button>
        <button type="button" class="dv-btn" @click=${() => ops.openMenuPage("arsenal")}>${icon("bolt")} Weapon</button>
      </div>
    </div>
    <dl class="dv-marks">
      ${[
        ["Speed", ratings.speed] as const,
        ["Firepower", ratings.fire] as const,
        ["Defense", ratings.def] as const,
        ["Utility", ratings.util] as const,
      ].map(
        ([label, value]) => html`<div>
          <dt>${label}</dt>
          <dd><span class="sr-only">${value} of 5</span>${[1, 2, 3, 4, 5].map((step) => html`<i class=${step <= value ? "lit" : ""}></i>`)}</dd>
        </div>`,
      )}
    </dl>
    <div class="dv-pair">
      ${signature ? html`<p><b>Ability <span>· ${signature.name}</span></b>${signature.description}</p>` : ""}
      <p><b>Passive <span>· ${ship.ability.name}</span></b>${ship.ability.passive}</p>
      <p><b>Auto-cast <span>· ${autoCast}</span></b>${autoCastText.replace(/^./, (first) => first.toUpperCase())}</p>
    </div>
    <h3>Ship upgrades <small>Only for this ship · ${unlocked.length}/${SHIP_SKILL_NODES.length}</small></h3>
    <div class="dv-offers">${SHIP_SKILL_NODES.map((node) => skill(ship, node, unlocked.includes(node.id)))}</div>
  </div>`;
}

/**
 * The button is disabled for the active ship, so a click always names a different one. The
 * selection stays as it is, and the page goes on showing the ship just chosen.
 */
function fly(id: string): void {
  playUiSound("module");
  chooseShip(id);
}

/**
 * The button is disabled when the upgrade is owned or the coins fall short. Having exactly the
 * price is enough: with a cost of 840, 839 coins disable it and 840 enable it.
 */
function skill(ship: HeroRow, node: ShipSkillNode, isOwned: boolean): TemplateResult {
  // Ship and node travel as one string, such as "scout:reactor". It serves both as the argument of
  // unlockShipSkill and as the data attribute by which the tests find the button.
  const payload = `${ship.id}:${node.id}`;
  return html`<button
    type="button"
    class="dv-offer ${isOwned ? "owned" : ""}"
    data-ship-skill=${payload}
    ?disabled=${isOwned || progress.coins < node.cost}
    @click=${() => unlockShipSkill(payload)}
  >
    <b>${icon(SKILL_ICONS[node.id] ?? "hull")}${node.name}</b>
    <span>${node.description}</span>
    <em>${isOwned ? html`${icon("check")} Installed` : html`${icon("coin")} ${formatScore(node.cost)} coins`}</em>
  </button>`;
}
