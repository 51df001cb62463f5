/**
 * Makes a boss stand out: the deck darkens except for a pool of red light behind the boss, and the light in the middle
 * of the deck moves above its hull. The style sheet sector-mood.css darkens the sky.
 */
import { CircleGeometry, Color, Mesh, type PointLight, ShaderMaterial, Vector2, type Vector3Like } from "three";
import { on } from "../../core/moments";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { ACCENT_LIGHT } from "../../engine/scene/lights";
import { keepAlive } from "../../engine/scene/shared-resources";
import { dangerGlow } from "../threats/danger-colour";

/** Above the deck's highest plates and below all markings. */
const HEIGHT = 0.2;
const DECK_RADIUS = 16.3;
/** The share of the remaining change that happens in each step. */
const EASING = 0.05;

const VERTEX = /* glsl */ `
  varying vec2 place;
  void main() {
    place = position.xz;
    gl_Position = projectionMatrix * viewMatrix * modelMatrix * vec4(position, 1.0);
  }
`;

const FRAGMENT = /* glsl */ `
  uniform vec2 boss;
  uniform vec3 danger;
  uniform float strength;
  varying vec2 place;
  void main() {
    float off = distance(place, boss);
    float rim = 1.0 - smoothstep(${DECK_RADIUS - 6}, ${DECK_RADIUS}, length(place));
    float dark = mix(0.34, 0.8, smoothstep(1.5, 7.0, off)) * rim;
    float pool = 0.42 * exp(-off * off / 5.0);
    gl_FragColor = vec4(danger * pool, dark) * strength;
  }
`;

const pool = { value: new Vector2() };
const danger = { value: new Color() };
const strength = { value: 0 };

const material = keepAlive(
  new ShaderMaterial({
    uniforms: { boss: pool, danger, strength },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    premultipliedAlpha: true,
    depthWrite: false,
  }),
);
const shade = new Mesh(keepAlive(new CircleGeometry(DECK_RADIUS, 48).rotateX(-Math.PI / 2)), material);
shade.name = "deckDimmer";
shade.position.y = HEIGHT;
shade.renderOrder = DRAW_ORDER.deck;
shade.visible = false;

on("ready", () => {
  stage.scene.add(shade);
});

let isDuel = false;

on("frame", (_now, frameScale) => {
  const boss = run.gameRunning ? run.enemies.find(({ v32Boss }) => v32Boss?.hasEntered) : undefined;
  if (isDuel !== Boolean(boss)) {
    isDuel = !isDuel;
    document.documentElement.classList.toggle("viriza-boss-fight", isDuel);
  }
  strength.value += ((boss ? 1 : 0) - strength.value) * (1 - (1 - EASING) ** frameScale);
  shade.visible = strength.value > 0.01;
  lightHull(boss?.mesh.position);
  if (!boss) return;
  placePool(boss.mesh.position);
  danger.value.set(dangerGlow());
});

/** The light's height above the boss, and how many times brighter it is there. */
const LIGHT_ABOVE = 2.6;
const LIGHT_BOOST = 2.5;

/** Moves an existing light: a new one would change all shaders. */
function lightHull(at?: Vector3Like): void {
  const light: PointLight | undefined = stage.scene.userData.sectorAccentLight;
  if (!light) return;
  light.intensity = ACCENT_LIGHT.intensity * (1 + (LIGHT_BOOST - 1) * strength.value);
  if (at) light.position.set(at.x, at.y + LIGHT_ABOVE, at.z + 1);
  else if (!shade.visible) light.position.set(0, ACCENT_LIGHT.height, 0);
}

/**
 * Puts the pool of light where the boss appears against the deck from the camera's view. For a low camera that would be
 * too far away, so the pool stays right below the boss.
 */
function placePool({ x, y, z }: Vector3Like): void {
  const camera = stage.camera.position;
  const reach = camera.y > 2 * y ? (camera.y - HEIGHT) / (camera.y - y) : 1;
  pool.value.set(camera.x + (x - camera.x) * reach, camera.z + (z - camera.z) * reach);
}
