/** The pilot's paint: frame, wings and engine trail. What is not painted keeps the hull's own colours. */
import { type Color, type Material, MeshStandardMaterial, type Object3D } from "three";
import { exposeToConsole } from "../../core/console-names";
import { ops } from "../../core/operations";
import { lightOf } from "../../core/scene/light-colour";
import { publish } from "../../core/services";
import { getHero } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { normalizeShipColors, SHIP_COLOR_DEFAULTS, type ShipColors } from "../../core/state/ship-paint";
import { stage } from "../../core/state/stage";
import { materialsOf } from "../../engine/scene/shared-marks";
import { dye } from "./materials";
import type { PaintRole } from "./ship-template";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    shipColors?: ShipColors;
  }
}

const numberOf = (color: string) => Number.parseInt(color.slice(1), 16);

let source: unknown;
let palette = normalizeShipColors(source);
/** What is not painted keeps its own colour. */
let painted: Partial<Record<PaintRole, number>> = {};

/** The palette, each colour as "#rrggbb". */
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

/** The colour that a role is painted in; undefined while it keeps its own. */
export function paintOf(role: PaintRole): number | undefined {
  shipColors();
  return painted[role];
}

/** Gives all parts of a ship that can be painted the pilot's colours, or their own back. */
export function paintShip(ship: Object3D): void {
  const colors = shipColors();
  ship.traverse((node) => {
    const role = node.userData.shipColorPart as PaintRole | "" | undefined;
    if (!role) return;
    const color = paintOf(role) ?? node.userData.hdOriginalColor ?? numberOf(colors[role]);
    for (const material of materialsOf(node)) {
      if (material instanceof MeshStandardMaterial) dye(material, color);
      else (material as Material & { color: Color }).color.copy(lightOf(color));
    }
  });
}

/** Paints one role of the pilot's ship, at once; false for what is no colour in six digits. */
export function paintShipPart(role: PaintRole, color: string): boolean {
  if (!/^#[0-9a-f]{6}$/i.test(color)) return false;
  progress.shipColors = { ...shipColors(), [role]: color.toLowerCase() };
  if (stage.player) paintShip(stage.player);
  ops.requestProgressSave();
  return true;
}

/** What the pilot's engines burn in: their paint, else the colour that the ship was built with. */
export function engineColor(): number {
  return paintOf("trail") ?? stage.player?.userData.engineColor ?? getHero().accent;
}

/** The wake has the pilot's paint, also where that is still the plain one; a bought engine look colours it as well. */
function trailColor(): number {
  const look = ops.getCosmetic();
  return paintOf("trail") ?? (look.id === "default" ? numberOf(SHIP_COLOR_DEFAULTS.trail) : look.color);
}

declare module "../../core/services" {
  interface Services {
    VirizaShipColors: {
      /** Paints the pilot's ship anew. */
      apply(): void;
      /** What the ship leaves behind as it flies. */
      trailColor(): number;
      /** The palette, each colour as "#rrggbb". */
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
