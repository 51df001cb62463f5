/** The player's paint for frame, wings and engine trail. Unpainted parts keep the hull's own colours. */
import { type Color, type Material, MeshStandardMaterial, type Object3D } from "three";
import { cssColour } from "../../core/browser/css-colour";
import { exposeToConsole } from "../../core/console-names";
import { ops } from "../../core/operations";
import { linearColor } from "../../core/scene/linear-colour";
import { publish } from "../../core/services";
import { getHero } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { normalizeShipColors, SHIP_COLOR_DEFAULTS, type ShipColors } from "../../core/state/ship-paint";
import { stage } from "../../core/state/stage";
import { materialsOf } from "../../engine/scene/shared-resources";
import { recolor } from "./materials";
import type { PaintRole } from "./ship-template";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    shipColors?: ShipColors;
  }
}

const numberOf = (color: string) => Number.parseInt(color.slice(1), 16);

/** The value of `progress.shipColors` that `palette` and `painted` were computed from. */
let source: unknown;
let palette = normalizeShipColors(source);
/** Only the roles that differ from the default palette: the others keep the hull's own colour. */
let painted: Partial<Record<PaintRole, number>> = {};

/** The player's palette, as "#rrggbb" colours. */
export function shipColors(): Readonly<ShipColors> {
  if (progress.shipColors === source) return palette;
  source = progress.shipColors;
  palette = normalizeShipColors(source);
  painted = {};
  for (const role of ["frame", "wings", "trail"] as const) {
    if (palette[role] !== SHIP_COLOR_DEFAULTS[role]) painted[role] = numberOf(palette[role]);
  }
  return palette;
}

/** The paint of a role; undefined if it has the hull's own colour. */
export function paintedColor(role: PaintRole): number | undefined {
  shipColors();
  return painted[role];
}

/** The colour in which the player's ship shows a role, painted or not. Null if no part of this ship has the role. */
export function shownColor(role: PaintRole): string | null {
  let own: number | undefined;
  stage.player?.traverse(({ userData }) => {
    if (userData.shipColorPart === role) own ??= userData.hdOriginalColor ?? numberOf(SHIP_COLOR_DEFAULTS[role]);
  });
  return own === undefined ? null : cssColour(paintedColor(role) ?? own);
}

/** Applies the player's paint to a ship. Unpainted parts get their original colour back. */
export function paintShip(ship: Object3D): void {
  const colors = shipColors();
  ship.traverse((node) => {
    const role = node.userData.shipColorPart as PaintRole | "" | undefined;
    if (!role) return;
    const color = paintedColor(role) ?? node.userData.hdOriginalColor ?? numberOf(colors[role]);
    for (const material of materialsOf(node)) {
      if (material instanceof MeshStandardMaterial) recolor(material, color);
      else (material as Material & { color: Color }).color.copy(linearColor(color));
    }
  });
}

/** Repaints one role of the player's ship and saves it. Returns false if `color` isn't "#rrggbb". */
export function paintShipPart(role: PaintRole, color: string): boolean {
  if (!/^#[0-9a-f]{6}$/i.test(color)) return false;
  progress.shipColors = { ...shipColors(), [role]: color.toLowerCase() };
  if (stage.player) paintShip(stage.player);
  ops.requestProgressSave();
  return true;
}

/** The colour of the player's engines: their paint, or else the colour that the ship was built with. */
export function engineColor(): number {
  return paintedColor("trail") ?? stage.player?.userData.engineColor ?? getHero().accent;
}

/** The colour of the player's trail: the paint, or else that of the equipped engine look, or else the default paint. */
function trailColor(): number {
  const look = ops.getCosmetic();
  return paintedColor("trail") ?? (look.id === "default" ? numberOf(SHIP_COLOR_DEFAULTS.trail) : look.color);
}

declare module "../../core/services" {
  interface Services {
    VirizaShipColors: {
      /** Repaints the player's ship. */
      apply(): void;
      /** The colour of the trail that the ship leaves behind. */
      trailColor(): number;
      /** The player's palette, as "#rrggbb" colours. */
      getColors(): ShipColors;
    };
  }
}

publish("VirizaShipColors", {
  apply: () => stage.player && paintShip(stage.player),
  trailColor,
  getColors: () => ({ ...shipColors() }),
});

exposeToConsole({ paintShipPart });
