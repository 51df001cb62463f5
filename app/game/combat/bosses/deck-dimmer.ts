/** While a boss is there, the deck's lights go down but for a pool behind it: it is what one looks at. */
import { CircleGeometry, Color, Mesh, ShaderMaterial, Vector2, type Vector3Like } from "three";
import { on } from "../../core/moments";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { keepAlive } from "../../engine/scene/shared-marks";

/** Over the deck's highest plates and under all that is marked on them. */
const HEIGHT = 0.2;
const DECK_RADIUS = 16.3;
/** Share of the way to its new strength in a step's time. */
const EASE = 0.05;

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

const look = keepAlive(
  new ShaderMaterial({
    uniforms: { boss: pool, accent, strength },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    premultipliedAlpha: true,
    depthWrite: false,
  }),
);
const shade = new Mesh(keepAlive(new CircleGeometry(DECK_RADIUS, 48).rotateX(-Math.PI / 2)), look);
shade.name = "deckDimmer";
shade.position.y = HEIGHT;
shade.renderOrder = DRAW_ORDER.deck;
shade.visible = false;

on("ready", () => {
  stage.scene.add(shade);
});

on("frame", (_now, frameScale) => {
  const boss = run.gameRunning ? run.enemies.find(({ v32Boss }) => v32Boss?.isThere) : undefined;
  strength.value += ((boss ? 1 : 0) - strength.value) * (1 - (1 - EASE) ** frameScale);
  shade.visible = strength.value > 0.01;
  if (!boss) return;
  putBehind(boss.mesh.position);
  accent.value.set(boss.color).convertSRGBToLinear();
});

/** The pool lies where the pilot sees the boss, which flies well above the deck; a low camera sees it straight below. */
function putBehind({ x, y, z }: Vector3Like): void {
  const eye = stage.camera.position;
  const reach = eye.y > 2 * y ? (eye.y - HEIGHT) / (eye.y - y) : 1;
  pool.value.set(eye.x + (x - eye.x) * reach, eye.z + (z - eye.z) * reach);
}
