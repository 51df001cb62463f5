/** What some routes bring: a repair when their sector is won, the best modules for its boss wave, and raiders that hit harder. */
import { ops, wrap } from "../core/operations";
import type { DamageSource } from "../core/records";
import { run } from "../core/run";
import type { RunModule } from "../core/tables";

wrap("showRewardPause", "route-gifts", (next) => (type, message) => {
  next(type, type === "level" ? message + mendAtDock() : message);
});

/** Mends ship and carrier, and says by how much; nothing when both are whole. */
function mendAtDock(): string {
  const { sectorRepair: share = 0, name = "" } = run.activeRoute ?? {};
  if (share === 0) return "";
  const { playerHealth, carrierIntegrity } = run;
  run.playerHealth = Math.min(ops.getMaxHealth(), playerHealth + share * ops.getMaxHealth());
  ops.repairCarrierIntegrity(share * run.carrierMaxIntegrity, false);
  const carrier = Math.round(run.carrierIntegrity - carrierIntegrity);
  const hull = Math.round(run.playerHealth - playerHealth);
  const gains = [carrier && `+${carrier} carrier integrity`, hull && `+${hull} hull`].filter(Boolean);
  return gains.length > 0 ? ` ${name}: ${gains.join(", ")}.` : "";
}

/** What the carrier's war has brought is stronger than the old modules. */
const isRare = ({ id }: RunModule) => id.startsWith("war");

wrap("pickRunModuleChoices", "route-gifts", (next) => (count = 3) => {
  if (!run.activeRoute?.rareModules) return next(count);
  return next(Number.POSITIVE_INFINITY)
    .filter(isRare)
    .slice(0, count + 1);
});

wrap("getRewardGroups", "route-gifts", (next) => () => {
  const route = run.activeRoute;
  if (!route?.rareModules) return next();
  return next().map((group) =>
    group.id === "module" ? { ...group, note: `${route.name}: rare modules only` } : group,
  );
});

const isRaiders = (source: DamageSource) =>
  "style" in source ? source.style === "" : source.type === undefined && !source.isBoss;

wrap("applyPlayerDamage", "route-gifts", (next) => (amount, message, source) => {
  const factor = source && isRaiders(source) ? (run.activeRoute?.raiderDamage ?? 1) : 1;
  return next(amount * factor, message, source);
});
