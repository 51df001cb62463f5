/** Fleet support: one pilot calls it, and every ship of the room feels it for some seconds. */
import { html, render } from "lit-html";
import { clock } from "../../core/loop/clock";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import { roundTo } from "../../core/tables";
import { hear, send } from "./online-client";
import { onlineStatus, setOnlineStatus, showOnline } from "./online-status";

const MOST_DAMAGE = 1.35;
const MOST_REPAIR = 250;
const LONGEST_MS = 15_000;
/** What the shield lets through. */
const SHIELDED = 0.72;

interface SupportEffect {
  id?: string;
  label?: string;
  /** Factor on the weapons. */
  damageMultiplier?: number;
  damageReduction?: number;
  /** Points for the carrier. */
  carrierRepair?: number;
  durationMs?: number;
}

interface SupportUsed {
  playerName?: string;
  effect?: SupportEffect;
}

declare module "../../core/services" {
  interface Services {
    virizaFleetSupportV53: {
      version: string;
      /** Lets an effect act on this ship; false when it is none. */
      activate(message: SupportUsed): boolean;
    };
  }
}

/** Both end on the game's clock, which goes on in a pause. */
const boost = { until: 0, factor: 1 };
let shieldUntil = 0;

const isBoosted = () => clock.now() < boost.until;

function activate({ playerName, effect }: SupportUsed): boolean {
  if (typeof effect?.id !== "string") return false;
  const { damageMultiplier = 1, damageReduction = 0, carrierRepair = 0, durationMs = 0 } = effect;
  const until = clock.now() + Math.min(LONGEST_MS, durationMs);
  if (damageMultiplier > 1) {
    boost.factor = Math.max(isBoosted() ? boost.factor : 1, Math.min(MOST_DAMAGE, damageMultiplier));
    boost.until = Math.max(boost.until, until);
  }
  if (damageReduction > 0 && damageReduction < 1) shieldUntil = Math.max(shieldUntil, until);
  // The squad has one carrier, which is mended once.
  if (carrierRepair > 0 && !ops.isSquadClient())
    ops.repairCarrierIntegrity(Math.min(MOST_REPAIR, carrierRepair), false);
  onlineStatus.news = `${playerName || "A teammate"}: ${effect.label || "Fleet ability"}`;
  if (isPlaying()) ops.showMegaToast(onlineStatus.news, "gain");
  showOnline();
  return true;
}

publish("virizaFleetSupportV53", { version: "v53-shared-fleet-abilities", activate });

hear("support-used", activate);
hear("support-cooldown", ({ remainingMs = 0 }: { remainingMs?: number }) => {
  answer(`Fleet support recharging (${Math.ceil(remainingMs / 1000)}s).`);
});

/** The pilot asks for support by the role of the ship. */
export function requestFleetSupport(): void {
  const client = services.virizaOnlineCoopV48;
  if (!client?.isOpen() || !client.getRoom()) {
    answer("Connect to an online room before using fleet support.", "error");
  } else if (!send({ type: "support" })) {
    answer("Start your run and wait for the room to confirm it before using fleet support.");
  }
}

/** The chat is folded in flight: there the answer is a notice. */
function answer(text: string, tone: "" | "error" = ""): void {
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
  return next(clock.now() < shieldUntil ? amount * SHIELDED : amount, ...rest);
});

/** Tells for how long support still acts. */
let chips: HTMLElement | undefined;

on("ready", () => {
  chips = document.createElement("div");
  ops.placeInCockpit("effects", chips);
});

on("hudUpdate", () => {
  if (!chips) return;
  const acting = [
    { icon: "⇈", name: "Fleet fire", until: boost.until },
    { icon: "⬡", name: "Fleet shield", until: shieldUntil },
  ]
    .map((row) => ({ ...row, seconds: Math.ceil((row.until - clock.now()) / 1000) }))
    .filter(({ seconds }) => seconds > 0);
  const signature = acting.map(({ name, seconds }) => name + seconds).join();
  if (chips.dataset.shown === signature) return;
  chips.dataset.shown = signature;
  render(
    acting.map(
      ({ icon, name, seconds }) => html`<span class="cockpit-chip" style="--left: ${(100_000 * seconds) / LONGEST_MS}%"
        ><i>${icon}</i><span>${name}</span><b>${seconds}s</b></span
      >`,
    ),
    chips,
  );
});
