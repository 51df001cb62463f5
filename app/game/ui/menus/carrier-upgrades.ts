/** The carrier's upgrades in the shop: what each does, how far it is built, and its next level's price. */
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
import { afterPurchase, pay, strengthenCarrier } from "./purchases";
import { tellPilot } from "./tell-pilot";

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

/** Other systems send drones too: with a full fleet the hangar has nothing left to add. */
const isCrowded = ({ id }: CarrierUpgrade) => id === "drone" && isFleetFull();
const isMaxed = (upgrade: CarrierUpgrade) => getWarUpgradeLevel(upgrade.id) >= upgrade.max || isCrowded(upgrade);

/** Builds the next level of a carrier upgrade. */
export function buyWarUpgrade(id: CarrierUpgradeId): void {
  const upgrade = WAR_CARRIER_UPGRADES.find((row) => row.id === id);
  if (!upgrade) return;
  const { name } = upgrade;
  if (isMaxed(upgrade)) {
    tellPilot(`${name} is already maxed.`, "error");
    playUiSound("error");
    return;
  }
  const cost = getWarUpgradeCost(upgrade);
  if (!pay(`carrier:${id}:${getWarUpgradeLevel(id) + 1}`, cost, `Need ${cost} coins for ${name}.`)) {
    playUiSound("error");
    return;
  }
  raiseWarUpgrade(id);
  strengthenCarrier();
  afterPurchase();
  tellPilot(`${name} upgraded to level ${getWarUpgradeLevel(id)}.`);
  playUiSound("module");
}

/** The button's answer, whatever comes of it. */
function flash(color: number): void {
  const light = `color-mix(in srgb, ${cssColour(color)} 40%, transparent)`;
  flashScreen("carrierUpgradeFlash", `radial-gradient(circle, ${light}, transparent 55%)`, 0.85, 490);
}

/** Whoever lacks the coins may still ask: the answer says how many are needed. */
function card(upgrade: CarrierUpgrade): TemplateResult {
  const { id, name, max, description, color } = upgrade;
  const level = getWarUpgradeLevel(id);
  const isDone = isMaxed(upgrade);
  const cost = getWarUpgradeCost(upgrade);
  return html`<section class="carrier-upgrade" style=${styleMap({ "--c": cssColour(color) })}>
    ${icon(ICONS[id])}
    <h4>${name} <small>L${level}/${max}</small></h4>
    <p>${description}${isCrowded(upgrade) ? " The fleet is full." : ""}</p>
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
      ${isDone ? "MAXED" : html`Upgrade ${icon("coin")} ${formatScore(cost)}`}
    </button>
  </section>`;
}

export function carrierPanel(): TemplateResult {
  const coins = formatScore(Math.floor(progress.coins));
  return html`<section id="carrierWarPanel" aria-labelledby="carrierWarTitle">
    <h3 id="carrierWarTitle">Carrier War Campaign</h3>
    <p>Permanent carrier base upgrades. Coins: ${coins} | Fleet Power: ${getWarTotalLevel()}</p>
    <div class="carrier-upgrades">${WAR_CARRIER_UPGRADES.map(card)}</div>
  </section>`;
}

exposeToConsole({ buyWarUpgrade });
