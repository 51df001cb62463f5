/** Fleet support: one pilot calls it, and it helps every ship in the room for some seconds. */
import { html, render } from "lit-html";
import { clock } from "../../core/loop/clock";
import { isPlaying } from "../../core/loop/run-clock";
import { emit, on } from "../../core/moments";
import type { SupportEffect } from "../../core/online-messages";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { roundTo } from "../../core/tables";
import { inRoom, send } from "./online-client";
import { onlineStatus, setOnlineStatus } from "./online-status";
import { receive } from "./receive";
import { isOpen } from "./socket";

const MAX_DAMAGE_FACTOR = 1.35;
const MAX_REPAIR = 250;
const MAX_MS = 15_000;
/** The share of a hit's damage that gets through the fleet shield. */
const SHIELD_FACTOR = 0.72;

interface SupportUse {
  playerName?: string;
  effect?: Partial<SupportEffect>;
}

declare module "../../core/services" {
  interface Services {
    virizaFleetSupportV53: {
      version: string;
      /** Applies an effect to this ship. Returns false if it has no id. */
      activate(use: SupportUse): boolean;
    };
  }
}

// Both end by the game's clock, which also runs while the game is paused.
const boost = { until: 0, factor: 1 };
let shieldUntil = 0;

const isBoosted = () => clock.now() < boost.until;

function activate({ playerName, effect = {} }: SupportUse): boolean {
  const { id, label, damageMultiplier = 1, damageReduction = 0, carrierRepair = 0, durationMs = 0 } = effect;
  if (id === undefined) return false;
  const until = clock.now() + Math.min(MAX_MS, durationMs);
  if (damageMultiplier > 1) {
    boost.factor = Math.max(isBoosted() ? boost.factor : 1, Math.min(MAX_DAMAGE_FACTOR, damageMultiplier));
    boost.until = Math.max(boost.until, until);
  }
  if (damageReduction > 0 && damageReduction < 1) shieldUntil = Math.max(shieldUntil, until);
  // All pages of the squad receive the effect, but the carrier is only repaired once, by the host.
  if (carrierRepair > 0 && !ops.isSquadClient()) {
    ops.repairCarrierIntegrity(Math.min(MAX_REPAIR, carrierRepair), false);
  }
  onlineStatus.lastSupport = `${playerName || "A teammate"}: ${label || "Fleet ability"}`;
  if (isPlaying()) ops.showMegaToast(onlineStatus.lastSupport, "gain");
  emit("onlineChanged");
  return true;
}

publish("virizaFleetSupportV53", { version: "v53-shared-fleet-abilities", activate });

receive("support-used", activate);
receive("support-cooldown", ({ remainingMs }) => {
  showAnswer(`Fleet support recharging (${Math.ceil(remainingMs / 1000)}s).`);
});

/** Calls support for the squad. Its effect depends on the pilot's role. */
export function requestFleetSupport(): void {
  if (!isOpen() || !inRoom()) {
    showAnswer("Connect to an online room before using fleet support.", "error");
  } else if (!send({ type: "support" })) {
    showAnswer("Start your run and wait for the room to confirm it before using fleet support.");
  }
}

/** Shows the text in the chat, and as a toast while the chat is folded away in flight. */
function showAnswer(text: string, tone: "" | "error" = ""): void {
  setOnlineStatus(text, tone);
  if (isPlaying()) ops.showMegaToast(text, tone);
}

wrap("getWeaponStats", "fleet-support", (next) => (weapon) => {
  const stats = next(weapon);
  if (!isBoosted()) return stats;
  const damage = roundTo(stats.damage * boost.factor, 2);
  return {
    ...stats,
    damage,
    virizaDamage: roundTo(stats.virizaDamage * boost.factor, 2),
    dps: roundTo((damage * 1000 * stats.shots) / Math.max(1, stats.fireRate), 1),
  };
});

wrap("applyPlayerDamage", "fleet-support", (next) => (amount, ...rest) => {
  return next(clock.now() < shieldUntil ? amount * SHIELD_FACTOR : amount, ...rest);
});

/** Show how long each effect lasts. */
let chips: HTMLElement | undefined;

on("ready", () => {
  chips = document.createElement("div");
  ops.placeInCockpit("effects", chips);
});

on("hudUpdate", () => {
  if (!chips) return;
  const active = [
    { icon: "⇈", name: "Fleet fire", until: boost.until },
    { icon: "⬡", name: "Fleet shield", until: shieldUntil },
  ]
    .map((row) => ({ ...row, seconds: Math.ceil((row.until - clock.now()) / 1000) }))
    .filter(({ seconds }) => seconds > 0);
  const signature = active.map(({ name, seconds }) => name + seconds).join();
  if (chips.dataset.shown === signature) return;
  chips.dataset.shown = signature;
  render(
    active.map(
      ({ icon, name, seconds }) => html`<span class="cockpit-chip" style="--left: ${(100_000 * seconds) / MAX_MS}%"
        ><i>${icon}</i><span>${name}</span><b>${seconds}s</b></span
      >`,
    ),
    chips,
  );
});
