/** Builds the mesh of a shot: a missile or an energy bolt in its gun's colours, with a trail. */
import { Group } from "three";
import { linearColor } from "../../core/scene/linear-colour";
import { publish, services } from "../../core/services";
import { toWeaponId } from "../../core/tables";
import { addSharedLook } from "../../engine/effects/shared-look";
import { getQualityNumber } from "../../engine/scene/quality";
import { MISSILE_LOOKS, type MissileLook, type MissileStyle } from "./missile-looks.data";
import { addParts, type ShotPart } from "./shot-parts";
import type { MissileTrail } from "./shot-trails";

/** Shots are drawn larger than their hit radius, to be visible from far away, and even larger at higher quality. */
const SCALE = 2.144;
const WHITE = 0xffffff;
const STEEL = [0.55, 0.35] as const;
const DARK_STEEL = [0.65, 0.32] as const;
const FIN = [0.6, 0.4] as const;

/** The parts of each style; `r` and `l` are the body's radius and length. */
const STYLES: Readonly<Record<MissileStyle, (look: MissileLook, r: number, l: number) => ShotPart[]>> = {
  A: (look, r, l) => [
    ["rod", 0xd4dbe4, STEEL, [r, r, l]],
    nose(look, r, l),
    ["rod", look.color, 1, [1.06 * r, 1.06 * r, 0.12 * l], 0.18 * l],
    ["fins", 0x3a404a, FIN, [r, r, r], -0.38 * l],
    ["flame", look.accent, 0.9, [0.95 * r, 0.95 * r, 5 * r], -l / 2 - 2.5 * r],
    ["flame", WHITE, "light", [0.5 * r, 0.5 * r, 2.6 * r], -l / 2 - 1.3 * r],
  ],
  B: ({ color }, r, l) => [
    ["ball", WHITE, 1, [0.9 * r, 0.9 * r, 0.55 * l]],
    ["ball", color, 0.85, [1.9 * r, 1.9 * r, 0.85 * l]],
    ["ball", color, 0.28, [3.6 * r, 3.6 * r, 1.1 * l]],
  ],
  C: (look, r, l) => [
    ["rod", 0x2c323c, DARK_STEEL, [r, r, l]],
    nose(look, r, l),
    ["ring", look.color, 1, [1.02 * r, 1.02 * r, 1.6 * r], 0.12 * l],
    ["fins", 0x1d2129, FIN, [r, r, r], -0.38 * l],
    ["flame", look.color, 0.95, [r, r, 6 * r], -l / 2 - 3 * r],
    ["flame", look.accent, "light", [0.55 * r, 0.55 * r, 3 * r], -l / 2 - 1.5 * r],
    ["ball", look.color, 0.3, [1.8 * r, 1.8 * r, 2.6 * r], -l / 2 - 1.2 * r],
  ],
};

function nose({ nose: kind, color }: MissileLook, r: number, l: number): ShotPart {
  if (kind === "ball") return ["ball", color, 1, [1.15 * r, 1.15 * r, 1.3 * r], l / 2 + 0.4 * r];
  if (kind === "gem") return ["gem", color, 1, [1.1 * r, 1.1 * r, 2.4 * r], l / 2 + 1.2 * r];
  const length = kind === "spike" ? 5 : 2.6;
  return ["cone", color, 1, [r, r, length * r], l / 2 + (length / 2) * r];
}

/** The trail colours that the pilot has unlocked, or else the gun's own. */
function trailColors(color: number): readonly number[] {
  const rainbow = services.__virizaTrailRainbow;
  return rainbow?.length ? rainbow : [services.__virizaTrailTint ?? color];
}

function build(id: string, style?: MissileStyle): Group {
  const look = MISSILE_LOOKS[toWeaponId(id)];
  const missileStyle = style ?? look.style;
  const r = 0.042 * look.size;
  const l = 0.3 * look.size * look.len;
  const group = addSharedLook(new Group(), `shot ${id} ${missileStyle}`, (shot) => {
    addParts(shot, STYLES[missileStyle](look, r, l));
  });
  group.scale.setScalar(SCALE * getQualityNumber(1.22, 1.34, 1.44));
  const trail: MissileTrail = {
    gap: l / 2,
    length: look.trail * 1.8 * 1.5 * r,
    width: (missileStyle === "B" ? 1.73 : 1.35) * r,
    opacity: 0.85,
    colors: trailColors(look.color).map(linearColor),
  };
  Object.assign(group.userData, { missileStyle, projectileShape: id, trail });
  return group;
}

const builder = { build, weapons: MISSILE_LOOKS };

declare module "../../core/services" {
  interface Services {
    VirizaMissileLooksFactory: () => typeof builder;
    /** The trail colour that the pilot has unlocked, or several for a multicoloured trail. */
    __virizaTrailTint: number | null;
    __virizaTrailRainbow: readonly number[] | null;
  }
}

publish("VirizaMissileLooksFactory", () => builder);
