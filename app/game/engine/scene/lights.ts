/**
 * Light, colour and tone, decided here for the whole game:
 *
 * - Colours are working values (core/colour.ts): surfaces take their numbers as
 *   they are, and the screen shows them lighter than a style sheet would. What
 *   should look like its number, as a luminous line in the sector's colour,
 *   takes it through `lightOf`. Painted pictures are sRGB and look as painted.
 * - A light's strength is counted so that 1 makes a white surface white. three
 *   counts radiance, so strengths are multiplied by `LIGHT_UNIT`.
 * - Lamps over the deck hardly fade before the end of their range.
 * - Each material maps its tones like film (ACES, exposure 0.88) while it is
 *   drawn to the screen. Veils and glows then lie over a finished picture, and
 *   bloom is made from that picture, so the game looks alike with and without
 *   it. Mapping tones in a last pass made every faint veil a bright fog.
 * - The sky lights what the lamps leave dark, and metal shows it (reflections.ts).
 */
import { AmbientLight, DirectionalLight, HemisphereLight, PointLight } from "three";
import { exposeToConsole } from "../../core/console-names";
import { shipSeenAt } from "../../core/scene/space";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { frameScaleOf } from "./frame-scale";

/** A light of strength 1 in three's units. */
export const LIGHT_UNIT = Math.PI;
/** How lamps lose strength with distance, besides their range. */
const LAMP_DECAY = 0.25;

/** Adds the lights. */
export function addLights(): void {
  const { scene } = stage;
  const fill = new AmbientLight(0xbcd4ff, 0.06 * LIGHT_UNIT);
  // Its strength and colour are the sky's (reflections.ts).
  const skyFill = new HemisphereLight(0x8fb8ff, 0x1a1020, 0);

  const key = new DirectionalLight(0xfff0dc, 1.15 * LIGHT_UNIT);
  key.name = "sectorKeyLight";
  key.position.set(8, 12, 6);
  key.castShadow = true;
  key.shadow.bias = -0.0006;
  key.shadow.normalBias = 0.02;
  key.shadow.radius = 3;
  Object.assign(key.shadow.camera, { near: 1, far: 46, left: -18, right: 18, top: 18, bottom: -18 });

  const accent = new PointLight(0xffd66b, 0.4 * LIGHT_UNIT, 16, LAMP_DECAY);
  accent.position.set(0, 4, 0);
  const rim = new DirectionalLight(0x6fd8ff, 0.35 * LIGHT_UNIT);
  rim.position.set(-10, 2.2, -12);

  const combat = new PointLight(0xffd166, 0, 9, LAMP_DECAY);
  combat.position.set(0, 2.4, 0);
  stage.combatLight = combat;

  scene.add(fill, skyFill, key, accent, rim, combat);
  Object.assign(scene.userData, { sectorSkyFill: skyFill, sectorAccentLight: accent, sectorRimLight: rim });
}

const frameScale = frameScaleOf();

/** Moves and fades the light of the fight; every frame, also in pauses. */
export function updateCombatLight(now: number): void {
  const { combatLight, player } = stage;
  if (!combatLight || !player) return;
  combatLight.position.copy(shipSeenAt());
  combatLight.intensity = 0.62 * run.combatLightPulse * LIGHT_UNIT;
  run.combatLightPulse *= 0.82 ** frameScale(now);
}

exposeToConsole({ addLights, updateCombatLight });
