/**
 * The scene's lights, and the rules for light and colour in the whole game:
 *
 * - Colour management is off. Material colours are used as linear values, so they look paler than the same number in CSS.
 *   Where a colour must look as in CSS, such as a glowing line in the sector's colour, convert it with `linearColor`.
 *   Canvas textures are marked as sRGB and look as painted.
 * - Intensities are multiplied by `LIGHT_UNIT`, so that a light of intensity 1 makes a white surface white.
 * - Point lights over the deck hardly fade with distance before the end of their range.
 * - Every material applies the tone mapping (ACES) in its own shader, and bloom uses the tone-mapped frame, so the game
 *   looks the same with and without bloom. Tone mapping in a final pass turned faint transparent layers into bright fog.
 * - The sky adds reflections and lights the surfaces that face away from the lights (reflections.ts).
 */
import { AmbientLight, DirectionalLight, HemisphereLight, PointLight } from "three";
import { exposeToConsole } from "../../core/console-names";
import { visibleShipPosition } from "../../core/scene/space";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { createFrameScale } from "./frame-scale";

/** Intensity 1 in three.js units. */
export const LIGHT_UNIT = Math.PI;
/** Distance decay of point lights. */
const POINT_LIGHT_DECAY = 0.25;

/** The light in the sector's colour, above the middle of the deck. In a boss fight it moves to the boss. */
export const ACCENT_LIGHT = { height: 4, intensity: 0.4 * LIGHT_UNIT };

/** The brightness of meteors' fire, shields and bursts. */
export const meteorLight = { value: 1 };
/** The brightness of the player's hull. */
export const hullLight = { value: 1 };

/** Adds the lights. */
export function addLights(): void {
  const { scene } = stage;
  const fill = new AmbientLight(0xbcd4ff, 0.06 * LIGHT_UNIT);
  // reflections.ts sets its intensity and colour.
  const skyFill = new HemisphereLight(0x8fb8ff, 0x1a1020, 0);

  const key = new DirectionalLight(0xfff0dc, 1.15 * LIGHT_UNIT);
  key.name = "sectorKeyLight";
  key.position.set(8, 12, 6);
  key.castShadow = true;
  key.shadow.bias = -0.0006;
  key.shadow.normalBias = 0.02;
  key.shadow.radius = 3;
  Object.assign(key.shadow.camera, { near: 1, far: 46, left: -18, right: 18, top: 18, bottom: -18 });

  const accent = new PointLight(0xffd66b, ACCENT_LIGHT.intensity, 16, POINT_LIGHT_DECAY);
  accent.position.set(0, ACCENT_LIGHT.height, 0);
  const rim = new DirectionalLight(0x6fd8ff, 0.35 * LIGHT_UNIT);
  rim.position.set(-10, 2.2, -12);

  const combat = new PointLight(0xffd166, 0, 9, POINT_LIGHT_DECAY);
  combat.position.set(0, 2.4, 0);
  stage.combatLight = combat;

  scene.add(fill, skyFill, key, accent, rim, combat);
  Object.assign(scene.userData, { sectorSkyFill: skyFill, sectorAccentLight: accent, sectorRimLight: rim });
}

const frameScale = createFrameScale();

/** Moves and fades the combat light at the ship. Called every frame, also during pauses. */
export function updateCombatLight(now: number): void {
  const { combatLight, player } = stage;
  if (!combatLight || !player) return;
  combatLight.position.copy(visibleShipPosition());
  combatLight.intensity = 0.62 * run.combatLightPulse * LIGHT_UNIT;
  run.combatLightPulse *= 0.82 ** frameScale(now);
}

exposeToConsole({ addLights, updateCombatLight });
