/** The carrier's upgrades in the shop. */
import { html, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { isFleetFull } from "../../combat/carrier/fleet";
import {
  getWarTotalLevel,
  getWarUpgradeCost,
  getWarUpgradeLevel,
  raiseWarUpgrade,
} from "../../combat/carrier/upgrades";
import { type CarrierUpgrade, type CarrierUpgradeId, WAR_CARRIER_UPGRADES } from "../../combat/carrier/upgrades.data";
import { cssColour } from "../../core/browser/css-colour";
import { exposeToConsole } from "../../core/console-names";
import { progress } from "../../core/state/progress";
import { formatScore } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { flashScreen } from "../../engine/effects/screen-flash";
import { type IconName, icon } from "./icons";
import { notify } from "./notify";
import { afterPurchase, refreshCarrierIntegrity, spendOrRefuse } from "./purchases";

/**
 * Draws a card for each row of `WAR_CARRIER_UPGRADES` and sells the next level. A click flashes
 * the screen and then calls `buyWarUpgrade`, which checks the limit, takes the payment, raises the
 * level and only then refreshes what depends on it. Levels and coins are kept elsewhere and read
 * again on each drawing, so the cards hold nothing that could get out of step.
 */
const ICONS: Readonly<Record<CarrierUpgradeId, IconName>> = {
  hull: "armor",
  shield: "hull",
  turret: "target",
  repair: "wrench",
  missile: "missile",
  drone: "drone",
  salvage: "coin",
  radar: "radar",
};

/** Other upgrades and perks also add drones. If the fleet is full, more drone levels have no effect. */
const isUseless = ({ id }: CarrierUpgrade) => id === "drone" && isFleetFull();
/**
 * The card and the purchase share this test, so they agree on what can be bought. A drone upgrade
 * at level 2 of 5 counts as done while the fleet is full, and can be bought again if room appears.
 */
const isMaxed = (upgrade: CarrierUpgrade) => getWarUpgradeLevel(upgrade.id) >= upgrade.max || isUseless(upgrade);
/** An upgrade that was never bought isn't "MAXED". */
const doneText = ({ id }: CarrierUpgrade) => (getWarUpgradeLevel(id) > 0 ? "MAXED" : "FLEET FULL");

/** Buys the next level of an upgrade. */
export function buyWarUpgrade(id: CarrierUpgradeId): void {
  // The console can call this with any text as the id. An unknown one ends here without a message.
  const upgrade = WAR_CARRIER_UPGRADES.find((row) => row.id === id);
  if (!upgrade) return;
  const { name } = upgrade;
  // The card's button is already disabled in this case, but a call from the console doesn't pass
  // through the button.
  if (isMaxed(upgrade)) {
    notify(getWarUpgradeLevel(id) > 0 ? `${name} is already maxed.` : "The fleet is full.", "error");
    playUiSound("error");
    return;
  }
  const cost = getWarUpgradeCost(upgrade);
  // The key contains the level being bought, so each level has its own: hull at level 2 gives
  // `carrier:hull:3`. It must be built before the level rises. If this returns false, the level
  // stays as it is.
  if (!spendOrRefuse(`carrier:${id}:${getWarUpgradeLevel(id) + 1}`, cost, `Need ${cost} coins for ${name}.`)) {
    playUiSound("error");
    return;
  }
  // The level rises before the integrity is refreshed, so that the refresh can work with the new
  // level. The message below reads the level again and therefore names the new one.
  raiseWarUpgrade(id);
  refreshCarrierIntegrity();
  afterPurchase();
  notify(`${name} upgraded to level ${getWarUpgradeLevel(id)}.`);
  playUiSound("module");
}

/** Feedback for the click, even if the purchase fails. */
function flash(color: number): void {
  // Mixes the upgrade's colour with 60% transparency, so the game stays visible through the flash.
  const light = `color-mix(in srgb, ${cssColour(color)} 40%, transparent)`;
  flashScreen("carrierUpgradeFlash", `radial-gradient(circle, ${light}, transparent 55%)`, 0.85, 490);
}

/** The button stays enabled without enough coins: a click then shows how many are needed. */
function card(upgrade: CarrierUpgrade): TemplateResult {
  const { id, name, max, description, color } = upgrade;
  // Levels from 0 up to this one are drawn as built: level 2 of 5 gives two filled marks and three
  // empty ones.
  const level = getWarUpgradeLevel(id);
  const isDone = isMaxed(upgrade);
  const cost = getWarUpgradeCost(upgrade);
  return html`<section class="carrier-upgrade" style=${styleMap({ "--c": cssColour(color) })}>
    ${icon(ICONS[id])}
    <h4>${name} <small>L${level}/${max}</small></h4>
    <p>${description}${isUseless(upgrade) ? " The fleet is full." : ""}</p>
    <span class="carrier-levels" aria-hidden="true"
      >${Array.from({ length: max }, (_, i) => html`<i class=${i < level ? "built" : ""}></i>`)}</span
    >
    <button
      type="button"
      class="dv-btn ${isDone || progress.coins >= cost ? "" : "dear"}"
      data-carrier-upgrade=${id}
      ?disabled=${isDone}
      @click=${() => {
        flash(color);
        buyWarUpgrade(id);
      }}
    >
      ${isDone ? doneText(upgrade) : html`Upgrade ${icon("coin")} ${formatScore(cost)}`}
    </button>
  </section>`;
}

export function carrierPanel(): TemplateResult {
  // Rounded down, so the panel doesn't show a coin that the pilot can't spend yet. With 99.7 coins
  // it shows 99, and an upgrade for 100 is still marked as too dear.
  const coins = formatScore(Math.floor(progress.coins));
  return html`<section id="carrierWarPanel" aria-labelledby="carrierWarTitle">
    <h3 id="carrierWarTitle">Carrier War Campaign</h3>
    <p>Permanent carrier base upgrades. Coins: ${coins} | Fleet Power: ${getWarTotalLevel()}</p>
    <div class="carrier-upgrades">${WAR_CARRIER_UPGRADES.map(card)}</div>
  </section>`;
}

exposeToConsole({ buyWarUpgrade });
