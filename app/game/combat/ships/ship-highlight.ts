/**
 * Makes the player's ship stand out, with a rim light and a glow on the deck in the engines' colour, and a ring around
 * it. The ring is also visible through a meteor in front of the ship.
 */
import {
  AdditiveBlending,
  Color,
  Float32BufferAttribute,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  RingGeometry,
  Vector3,
} from "three";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { linearHex } from "../../core/scene/linear-colour";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { keepAlive } from "../../engine/scene/shared-resources";
import { ENHANCED_HULL_SCALE, hasEnhancedVisuals } from "./enhanced-visuals";
import { alphaTexture } from "./flame-materials";
import { liveShips } from "./friendly-ship";
import { playerHull } from "./player-ship";
import { rim } from "./rim-light";
import { currentHullSize } from "./scripted-moves";
import { engineColor } from "./ship-colours";
import type { ShipTemplate } from "./ship-template";

const DANGER = new Color(0xff5a00);
/** Just above the deck. */
const GLOW_HEIGHT = 0.23;

/** Not the engines' colour: some engines are as red as all that is dangerous. */
const RING_COLOR = linearHex(0x49f5ff);
/** The ring's diameter as a share of the glow's. */
const RING_SIZE = 0.54;
/** From this distance on, the ring no longer gets smaller on the screen. */
const RING_DISTANCE = 22;

const accent = new Color();
const spot = new Vector3();
let glow: Mesh<PlaneGeometry, MeshBasicMaterial> | null = null;
let ring: Mesh<RingGeometry, MeshBasicMaterial> | null = null;

/** Full in the centre, with a steep falloff. */
function glowAlpha(u: number, v: number): number {
  const r = Math.hypot(u * 2 - 1, v * 2 - 1);
  if (r < 0.35) return 1 - (0.55 * r) / 0.35;
  if (r < 0.7) return 0.45 - (0.33 * (r - 0.35)) / 0.35;
  return Math.max(0, 0.12 * (1 - (r - 0.7) / 0.3));
}

/** Grey and alpha of the ring, from its inner edge outwards. Its dark edges separate it from decks of its colour. */
const RING_PROFILE = [
  [0, 0],
  [0, 0.8],
  [1, 1],
  [1, 1],
  [0, 0.8],
  [0, 0],
] as const;

function ringGeometry(): RingGeometry {
  const segments = 72;
  const shape = new RingGeometry(0.43, 0.53, segments, RING_PROFILE.length - 1);
  const colors = RING_PROFILE.flatMap(([grey, alpha]) =>
    Array.from({ length: segments + 1 }, () => [grey, grey, grey, alpha]).flat(),
  );
  shape.setAttribute("color", new Float32BufferAttribute(colors, 4));
  return shape.rotateX(-Math.PI / 2) as RingGeometry;
}

on("ready", () => {
  if (!hasEnhancedVisuals) return;
  glow = new Mesh(
    keepAlive(new PlaneGeometry().rotateX(-Math.PI / 2)),
    keepAlive(
      new MeshBasicMaterial({
        map: alphaTexture(128, 128, glowAlpha),
        transparent: true,
        opacity: 0.4,
        depthWrite: false,
        blending: AdditiveBlending,
      }),
    ),
  );
  glow.name = "dvLooksDeckGlow";
  glow.position.y = GLOW_HEIGHT;
  glow.renderOrder = DRAW_ORDER.glow;
  ring = new Mesh(
    keepAlive(ringGeometry()),
    keepAlive(
      new MeshBasicMaterial({
        color: RING_COLOR,
        transparent: true,
        opacity: 0.9,
        vertexColors: true,
        depthTest: false,
        depthWrite: false,
        toneMapped: false,
      }),
    ),
  );
  ring.renderOrder = DRAW_ORDER.lock;
  for (const mark of [glow, ring]) {
    stage.scene.add(mark);
    services.virizaFlight?.addFollower(mark);
  }
});

on("runFrame", (now) => {
  if (!glow || !ring) return;
  accent.set(engineColor());
  const hull = run.playerHealth / ops.getMaxHealth();
  const isFailing = hull < 0.25;
  rim.color.value.copy(accent);
  if (isFailing && hull > 0) rim.color.value.lerp(DANGER, 0.4 + Math.sin(now * 0.012) * 0.4);
  rim.strength.value = (isFailing ? 1.5 : 1.15) + Math.sin(now * 0.004) * 0.1;

  ring.visible = glow.visible = playerHull !== null && stage.player.visible;
  if (!glow.visible || !playerHull) return;
  playerHull.getWorldPosition(spot);
  glow.position.x = spot.x;
  glow.position.z = spot.z;
  ring.position.copy(spot);
  // Outside a run it is drawn at size 0, so that its shader is already compiled when a run starts.
  glow.scale.setScalar(run.gameRunning ? glowSize() * (1 + Math.sin(now * 0.003) * 0.04) : 0);
  const farther = Math.max(1, stage.camera.position.distanceTo(spot) / RING_DISTANCE);
  ring.scale.copy(glow.scale).multiplyScalar(RING_SIZE * currentHullSize() * farther);
  glow.material.color.copy(accent).convertSRGBToLinear();
});

/** A little over twice the hull's longer side, including its idle flames but not the enhanced visuals' enlargement. */
function glowSize(): number {
  if (!playerHull) return 1.4;
  const { size, engines } = playerHull.userData.hdTemplate as ShipTemplate;
  const length = size[2] + 4 * (engines[0]?.radius ?? 0);
  const scale = ((liveShips.get(playerHull)?.scale ?? 1) / ENHANCED_HULL_SCALE) * stage.player.scale.x;
  return Math.max(1.4, 2.1 * scale * Math.max(size[0], length));
}
