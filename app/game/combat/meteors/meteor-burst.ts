/**
 * The explosion of a meteor: fire, smoke, sparks, light and debris. It goes upwards from the deck, or in all directions
 * in the air.
 */
import { Color, PointLight, type Vector3Like } from "three";
import { linearColor } from "../../core/scene/linear-colour";
import type { VirizaRecord, VirizaVisual } from "../../core/state/records";
import { jitter, random, randomBetween } from "../../core/values/random";
import { effectsLevel } from "../../engine/effects/effects-level";
import { addExplosionSprite } from "../../engine/effects/explosion-sprites";
import { fireDensity } from "../../engine/effects/fire-density";
import type { Ramp } from "../../engine/effects/fire-pool";
import { LIGHT_UNIT } from "../../engine/scene/lights";
import { fire, smoke, sparks } from "./burning-particles";
import { throwDebris } from "./debris";
import { visibleRadius } from "./meteor-look";

/** One light for all explosions, because every additional light makes all shaders more expensive. */
export const burstLight = new PointLight(0xffa040, 0, 9, 2);
burstLight.name = "virizaImpactLight";

/**
 * The index is the effects level.
 */
const DEBRIS_SHARE = [0.25, 0.5, 1] as const;

/** The numbers of particles and pieces of debris, by the density of fire effects and the effects level. */
function burstCounts(density: number, level: 0 | 1 | 2, isOnDeck: boolean) {
  // The density counts as at least 0.35, so an explosion never loses its fire: at 0.2 there are
  // still 14 flames, but no smoke. At effects level 0 that leaves one piece of debris on the deck
  // and none in the air.
  const scale = Math.max(0.35, density);
  return {
    sparks: Math.round(70 * scale),
    fire: Math.round(40 * scale),
    smoke: scale < 0.4 ? 0 : Math.round(45 * scale),
    debris: Math.round((isOnDeck ? 7 : 5) * scale * DEBRIS_SHARE[level]),
  };
}

/** The debris colours by skin. */
const DEBRIS_COLOURS = { rock: 0x6b5848, iron: 0x7c7a80, ice: 0x8fc4e0, molten: 0x3c302c };

/**
 * over() returns this same object each time, so a result is good only until the next call.
 */
const above = { x: 0, y: 0, z: 0 };

function over({ x, y, z }: Vector3Like, height: number): Vector3Like {
  above.x = x;
  above.y = y + height;
  above.z = z;
  return above;
}

/**
 * `at` is the index of the red channel, and each colour takes three: 0 is the first colour of the
 * ramp, 3 the second. Channels of 1, 0.5 and 0 give 0xff8000. An index past the end gives black.
 */
const colorOf = (ramp: Ramp, at: number) =>
  (Math.round((ramp[at] ?? 0) * 255) << 16) |
  (Math.round((ramp[at + 1] ?? 0) * 255) << 8) |
  Math.round((ramp[at + 2] ?? 0) * 255);

const ORANGE = new Color(0xff9430);
const flame = new Color();

/** Shifts red and yellow tones toward the orange of fire. Ice and other cold colours stay as they are. */
function fireColour(ember: number): number {
  flame.set(ember);
  // Red has to exceed blue and at least equal green. Pure red is therefore shifted by 60 %, while
  // pure green or blue comes back unchanged.
  return flame.r > flame.b && flame.r >= flame.g ? flame.lerp(ORANGE, 0.6).getHex() : ember;
}

/**
 * Takes position, size and colours from the meteor's mesh, so it has to run while the mesh still
 * has its place and its `virizaVisual`.
 */
export function burstMeteor(meteor: VirizaRecord, isOnDeck: boolean): void {
  const { colours, skin } = meteor.mesh.userData.virizaVisual as VirizaVisual;
  const { position } = meteor.mesh;
  const { x, y, z } = position;
  const radius = visibleRadius(meteor);
  // Speeds grow with the rock but lifetimes don't, so a larger explosion reaches farther in the
  // same time. A radius of 0.8 gives 1, and 1.6 doubles every speed.
  const k = radius / 0.8;
  const counts = burstCounts(fireDensity(), effectsLevel(), isOnDeck);

  for (let i = 0; i < counts.sparks; i++) {
    const heading = random() * Math.PI * 2;
    const speed = randomBetween(3, 10) * k;
    const rise = (isOnDeck ? randomBetween(2, 9) : jitter(9)) * k;
    const [life, size] = [randomBetween(0.5, 1.2), randomBetween(0.12, 0.24)];
    sparks.emit(x, y + 0.1, z, Math.cos(heading) * speed, rise, Math.sin(heading) * speed, life, size, colours.sparks);
  }
  for (let i = 0; i < counts.fire; i++) {
    const heading = random() * Math.PI * 2;
    const speed = randomBetween(1, 5) * k;
    const rise = (isOnDeck ? randomBetween(1, 4) : jitter(4)) * k;
    const [life, size] = [randomBetween(0.4, 0.85), radius * randomBetween(0.6, 1.5)];
    fire.emit(x, y + 0.15, z, Math.cos(heading) * speed, rise, Math.sin(heading) * speed, life, size, colours.fire);
  }
  for (let i = 0; i < counts.smoke; i++) {
    const heading = random() * Math.PI * 2;
    const speed = randomBetween(0.6, 3.2) * k;
    // Unlike sparks and fire, smoke gets an upward speed in the air as well.
    const rise = randomBetween(0.4, 2) * k;
    const [life, size] = [randomBetween(1.2, 2.2), radius * randomBetween(0.9, 2)];
    smoke.emit(x, y + 0.15, z, Math.cos(heading) * speed, rise, Math.sin(heading) * speed, life, size, colours.smoke);
  }

  // This is the second colour of the fire. For a meteor with a special colour, it is that colour,
  // because its ramp starts with white.
  const ember = fireColour(colorOf(colours.fire, 3));
  if (isOnDeck) addExplosionSprite("ring", over(position, 0.05), radius, colours.glow);
  addExplosionSprite("fireball", over(position, 0.3), radius, ember);
  addExplosionSprite("flash", over(position, 0.2), radius, colorOf(colours.fire, 0));
  addExplosionSprite("glow", over(position, 0.2), radius, colours.glow);

  // The single light jumps to the newest explosion and takes its colour, even if an earlier one is
  // still fading.
  burstLight.color.set(colorOf(colours.fire, 3));
  burstLight.position.set(x, y + 1.2, z);
  // The brighter value wins, so a burst in the air doesn't dim the light that a fresh one on the
  // deck has left. Adding them up would let a series of explosions glare.
  burstLight.intensity = Math.max(burstLight.intensity, (isOnDeck ? 3.2 : 2.2) * LIGHT_UNIT);

  // A meteor without a skin leaves rubble of plain rock.
  const rubble = linearColor(DEBRIS_COLOURS[skin?.name ?? "rock"]);
  const heat = linearColor(ember);
  for (let i = 0; i < counts.debris; i++) throwDebris(position, radius, isOnDeck, rubble, heat);
}

/**
 * The decay depends on the time passed and not on the frame rate: the light halves about every 0.1
 * seconds. It would never quite reach 0 that way, so a faint rest is cut off.
 */
export function fadeBurstLight(seconds: number): void {
  burstLight.intensity *= Math.exp(-7 * seconds);
  if (burstLight.intensity < 0.02) burstLight.intensity = 0;
}
