/** Darkens the deck while a boss is present, except for a pool of light behind it, to draw attention to the boss. */
import { CircleGeometry, Color, Mesh, ShaderMaterial, Vector2, type Vector3Like } from "three";
import { on } from "../../core/moments";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { keepAlive } from "../../engine/scene/shared-resources";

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
  uniform vec3 accent;
  uniform float strength;
  varying vec2 place;
  void main() {
    float off = distance(place, boss);
    float rim = 1.0 - smoothstep(${DECK_RADIUS - 6}, ${DECK_RADIUS}, length(place));
    float dark = 0.62 * smoothstep(0.5, 6.5, off) * rim;
    float pool = 0.5 * exp(-off * off / 6.0);
    gl_FragColor = vec4(accent * pool, dark) * strength;
  }
`;

const pool = { value: new Vector2() };
const accent = { value: new Color() };
const strength = { value: 0 };

const material = keepAlive(
  new ShaderMaterial({
    uniforms: { boss: pool, accent, strength },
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

on("frame", (_now, frameScale) => {
  const boss = run.gameRunning ? run.enemies.find(({ v32Boss }) => v32Boss?.hasEntered) : undefined;
  strength.value += ((boss ? 1 : 0) - strength.value) * (1 - (1 - EASING) ** frameScale);
  shade.visible = strength.value > 0.01;
  if (!boss) return;
  placePool(boss.mesh.position);
  accent.value.set(boss.color).convertSRGBToLinear();
});

/**
 * Puts the pool of light where the boss appears against the deck from the camera's view. For a low camera that would be
 * too far away, so the pool stays right below the boss.
 */
function placePool({ x, y, z }: Vector3Like): void {
  const camera = stage.camera.position;
  const reach = camera.y > 2 * y ? (camera.y - HEIGHT) / (camera.y - y) : 1;
  pool.value.set(camera.x + (x - camera.x) * reach, camera.z + (z - camera.z) * reach);
}
