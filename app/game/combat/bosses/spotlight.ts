/**
 * Makes a boss and the player's ship stand out: everything else darkens, the boss stands in red light, the ship in cyan
 * light and below a pointer. Markings, shots and effects are drawn later and stay bright.
 */
import {
  AdditiveBlending,
  CircleGeometry,
  Color,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  type PointLight,
  ShaderMaterial,
  Vector3,
  type Vector3Like,
} from "three";
import { on } from "../../core/moments";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { linearHex } from "../../core/scene/linear-colour";
import { visibleShipPosition } from "../../core/scene/space";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { LEVELS } from "../../core/tables";
import { POINTER_TOP } from "../../engine/effects/label-areas";
import { getGlowTexture } from "../../engine/effects/shared-materials";
import { shipFadeUniforms } from "../../engine/effects/ship-fade";
import { ACCENT_LIGHT, hullLight, meteorLight } from "../../engine/scene/lights";
import { keepAlive } from "../../engine/scene/shared-resources";

/** The share of the remaining change that happens in each step. */
const EASING = 0.05;
/** The share of their light that meteors lose. */
const METEOR_DIMMING = 0.5;
const POOL_SIZE = 7;
/** Above the deck's highest plates and below all markings. */
const POOL_HEIGHT = 0.2;

const VERTEX = /* glsl */ `
  uniform float strength;
  void main() {
    // Always drawn, so that the shader is compiled before the first boss appears.
    gl_Position = vec4(position.xy * step(0.01, strength), 0.0, 1.0);
  }
`;

const FRAGMENT = /* glsl */ `
  uniform vec3 ownShip;
  uniform vec3 boss;
  uniform float strength;
  void main() {
    float fromBoss = smoothstep(0.55, 1.5, distance(gl_FragCoord.xy, boss.xy) * boss.z);
    float fromShip = smoothstep(0.3, 1.1, distance(gl_FragCoord.xy, ownShip.xy) * ownShip.z);
    gl_FragColor = vec4(0.0, 0.0, 0.008, 0.7 * strength * min(fromBoss, mix(0.4, 1.0, fromShip)));
  }
`;

/** The boss's position on the screen, which stays where it was when the boss is gone. */
const boss = { value: new Vector3() };
const strength = { value: 0 };

const material = keepAlive(
  new ShaderMaterial({
    uniforms: { ownShip: shipFadeUniforms.ownShip, boss, strength },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthTest: false,
    depthWrite: false,
  }),
);
const shade = new Mesh(keepAlive(new PlaneGeometry(2, 2)), material);
shade.name = "bossSpotlight";
shade.renderOrder = DRAW_ORDER.shade;
shade.frustumCulled = false;

/** A pool of light on the deck. */
function createPool(color: number) {
  const pool = new Mesh(
    keepAlive(new PlaneGeometry(POOL_SIZE, POOL_SIZE).rotateX(-Math.PI / 2)),
    keepAlive(new MeshBasicMaterial({ color, depthWrite: false, blending: AdditiveBlending, transparent: true })),
  );
  pool.renderOrder = DRAW_ORDER.deck;
  return pool;
}

const bossPool = createPool(0x802018);
const ownPool = createPool(0x2090b0);

/**
 * Points at the player's ship from above: next to a large boss, the ship's ring alone could be taken for a target mark.
 * Before scaling, its top is 1 above the ship.
 */
const pointer = new Mesh(
  keepAlive(new CircleGeometry(0.26, 3, -Math.PI / 2).translate(0, 0.87, 0)),
  keepAlive(
    new MeshBasicMaterial({
      color: linearHex(0x49f5ff),
      transparent: true,
      depthTest: false,
      depthWrite: false,
      toneMapped: false,
    }),
  ),
);
pointer.renderOrder = DRAW_ORDER.lock;

on("ready", () => {
  bossPool.material.map = ownPool.material.map = getGlowTexture();
  stage.scene.add(shade, bossPool, ownPool, pointer);
});

const isInSpotlight = ({ v32Boss }: EnemyRecord) => v32Boss?.hasEntered || v32Boss?.comesFromDark;

on("frame", (_now, frameScale) => {
  const target = run.gameRunning ? run.enemies.find(isInSpotlight) : undefined;
  strength.value += ((target ? 1 : 0) - strength.value) * (1 - (1 - EASING) ** frameScale);
  meteorLight.value = 1 - METEOR_DIMMING * strength.value;
  lightHull(target?.mesh.position);
  hullLight.value = 1 + OWN_LIGHT * strength.value;
  for (const pool of [bossPool, ownPool]) {
    pool.material.opacity = strength.value;
    pool.scale.setScalar(strength.value < 0.01 ? 0 : 1); // an invisible light would still cost its pixels
  }
  placePool(ownPool, visibleShipPosition());
  placePointer();
  if (!target) return;
  boss.value.copy(shipFadeUniforms.bossShip.value);
  placePool(bossPool, target.mesh.position);
});

function placePointer(): void {
  const { camera, player } = stage;
  pointer.position.copy(visibleShipPosition());
  pointer.quaternion.copy(camera.quaternion);
  const distance = camera.position.distanceTo(pointer.position);
  pointer.scale.setScalar(player.visible ? strength.value * distance * POINTER_TOP : 0);
}

/** The light's height above the boss, and how many times brighter it is there. */
const LIGHT_ABOVE = 2.6;
const LIGHT_BOOST = 5;
/** How much brighter the player's ship gets, as a share. */
const OWN_LIGHT = 1;
const RED = new Color(0xff4030);

/** Moves an existing light: a new one would change all shaders. */
function lightHull(at?: Vector3Like): void {
  const light: PointLight | undefined = stage.scene.userData.sectorAccentLight;
  if (!light) return;
  light.intensity = ACCENT_LIGHT.intensity * (1 + (LIGHT_BOOST - 1) * strength.value);
  if (strength.value >= 0.01) light.color.set(LEVELS[run.levelIndex]?.accent ?? RED).lerp(RED, strength.value);
  if (at) light.position.set(at.x, at.y + LIGHT_ABOVE, at.z + 1);
  else if (strength.value < 0.01) light.position.set(0, ACCENT_LIGHT.height, 0);
}

/** Puts a pool of light where a ship appears against the deck from the camera's view. */
function placePool(pool: Mesh, { x, y, z }: Vector3Like): void {
  const camera = stage.camera.position;
  const reach = camera.y > 2 * y ? (camera.y - POOL_HEIGHT) / (camera.y - y) : 1;
  pool.position.set(camera.x + (x - camera.x) * reach, POOL_HEIGHT, camera.z + (z - camera.z) * reach);
}
