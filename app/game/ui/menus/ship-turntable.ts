/**
 * A ship that turns on a pad of light, as it would fly now: with its paint, its gun and its upgrades. Any page of the deck
 * may show one. The game's own renderer draws it in a corner of the screen, just before the scene covers that corner, and
 * the page keeps a copy.
 */
import { html, type TemplateResult } from "lit-html";
import {
  AdditiveBlending,
  Box3,
  Color,
  DirectionalLight,
  DoubleSide,
  Group,
  HemisphereLight,
  MathUtils,
  Mesh,
  MeshBasicMaterial,
  PerspectiveCamera,
  PlaneGeometry,
  RingGeometry,
  Scene,
  Sprite,
  Vector2,
  Vector4,
} from "three";
import { glowMaterial } from "../../combat/ships/flame-looks";
import { createHull } from "../../combat/ships/own-ship";
import { ownEngineColor } from "../../combat/ships/player-ship";
import { paintShip } from "../../combat/ships/ship-colours";
import { type ShipTemplate, templateOf } from "../../combat/ships/ship-template";
import { buildTurret } from "../../combat/ships/turret-model";
import { decorate, moveUpgrades } from "../../combat/ships/upgrade-parts";
import { page } from "../../core/browser/page-elements";
import { runtimeProfile } from "../../core/browser/runtime-profile";
import { on } from "../../core/moments";
import { getUnlockedShipSkills, getWeaponLevel, weaponTier } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { stage } from "../../core/state/stage";
import { HEROES, type HeroRow } from "../../core/tables";
import { getGlowTexture } from "../../engine/effects/shared-looks";
import { disposeObject3D } from "../../engine/scene/disposal";
import { isMenuShown } from "./screens";

/** The longer side of every ship on the pad. */
const SHIP_SIZE = 3.2;
/** Radians a second, and a pixel of the finger. */
const SPIN = 0.35;
const TURN_PER_PIXEL = 0.012;

/** How the ship stands: turned by `yaw`, turning by `spin` a second. */
export const turntable = { yaw: 0.7, spin: SPIN, drawnAt: 0 };

/** A ship's place in a page. */
export function turntableView({ id, name, previewSprite }: HeroRow): TemplateResult {
  if (!templateOf(id)) return html`<img class="dv-turntable" src=${previewSprite} alt=${name} />`;
  return html`<canvas class="dv-turntable" data-ship=${id} role="img" aria-label=${name} @pointerdown=${grab}></canvas>`;
}

function grab({ clientX }: PointerEvent): void {
  const { yaw } = turntable;
  turntable.spin = 0;
  const letGo = new AbortController();
  const { signal } = letGo;
  const turn = (event: PointerEvent) => {
    turntable.yaw = yaw + TURN_PER_PIXEL * (event.clientX - clientX);
  };
  const release = () => {
    turntable.spin = SPIN;
    letGo.abort();
  };
  window.addEventListener("pointermove", turn, { signal });
  window.addEventListener("pointerup", release, { signal });
  window.addEventListener("pointercancel", release, { signal });
}

/** All that is drawn, made when a ship is first shown. */
interface Studio {
  scene: Scene;
  camera: PerspectiveCamera;
  rim: DirectionalLight;
  pad: Group;
  /** Carries the ship. */
  holder: Group;
  ship: Group | null;
  /** How high it reaches over the middle of the pad. */
  top: number;
  glows: { sprite: Sprite; size: number }[];
  /** What the ship was built from; whatever changes in it builds the ship anew. */
  source: readonly unknown[];
}

let studio: Studio | undefined;

function openStudio(): Studio {
  const scene = new Scene();
  const key = new DirectionalLight(0xffffff, 1.6 * Math.PI);
  key.position.set(3, 5, 4);
  const rim = new DirectionalLight(0x7fd8ff, 1.1 * Math.PI);
  rim.position.set(-4, 2, -5);
  const pad = new Group();
  pad.position.y = -0.62;
  const light = { transparent: true, blending: AdditiveBlending, depthWrite: false, side: DoubleSide } as const;
  const lay = (shape: PlaneGeometry | RingGeometry, opacity: number, isSoft = false) =>
    pad.add(
      new Mesh(
        shape.rotateX(-Math.PI / 2),
        new MeshBasicMaterial({ ...light, opacity, map: isSoft ? getGlowTexture() : null }),
      ),
    );
  lay(new PlaneGeometry(3, 3), 0.16, true);
  lay(new RingGeometry(1.22, 1.25, 96), 0.45);
  lay(new RingGeometry(1.42, 1.435, 96), 0.18);
  const holder = new Group();
  scene.add(new HemisphereLight(0xcfe6ff, 0x1a2230, 0.85 * Math.PI), key, rim, pad, holder);
  return {
    scene,
    camera: new PerspectiveCamera(30, 1, 0.1, 60),
    rim,
    pad,
    holder,
    ship: null,
    top: 0,
    glows: [],
    source: [],
  };
}

/** Puts a ship on the pad, unless it stands there already just as it is. */
function place(room: Studio, hero: HeroRow, template: ShipTemplate): void {
  const tier = weaponTier(getWeaponLevel(progress.weapon));
  const source = [hero, progress.weapon, tier, progress.cosmetic, progress.shipColors, progress.shipSkills];
  if (source.every((value, i) => value === room.source[i])) return;
  room.source = source;
  if (room.ship) {
    room.holder.remove(room.ship);
    disposeObject3D(room.ship);
  }
  const engineColor = ownEngineColor(hero, template);
  const ship = createHull(template, SHIP_SIZE, engineColor);
  const turret = buildTurret(progress.weapon, tier);
  turret.position.set(...template.mount);
  ship.add(turret);
  room.glows = template.engines.map(({ position, radius }) => {
    const sprite = new Sprite(glowMaterial(engineColor, 1));
    sprite.position.copy(position).z -= 0.9 * radius;
    Object.assign(sprite.userData, { shipColorPart: "trail", hdOriginalColor: engineColor });
    ship.add(sprite);
    return { sprite, size: 3.2 * radius };
  });
  decorate(ship, template, getUnlockedShipSkills(hero.id), engineColor);
  paintShip(ship);
  room.ship = ship;
  room.top = new Box3().setFromObject(ship).max.y;
  room.holder.add(ship);

  const accent = new Color(hero.accent).convertSRGBToLinear();
  for (const part of room.pad.children) (part as Mesh<PlaneGeometry, MeshBasicMaterial>).material.color.copy(accent);
  room.rim.color.copy(accent);
}

const HALF_VIEW = Math.tan(MathUtils.degToRad(15));
const ratio = ({ clientWidth, clientHeight }: Element) => clientWidth / clientHeight;

/**
 * A narrow view shows the ship whole and further up, a wide one leaves room for words on its left. Above a tall ship the
 * view grows, with the pad where it was.
 */
function frame({ camera, pad, holder, top }: Studio, canvas: HTMLCanvasElement): void {
  const aspect = ratio(canvas);
  // Words above the ship are part of its view.
  const isNarrow = Math.min(aspect, ratio(canvas.parentElement ?? canvas)) < 1.4;
  const more = Math.max(0, top - (isNarrow ? 2 : 1)) / 2;
  camera.aspect = aspect;
  camera.position.set(0, 1.15, (isNarrow ? 6.4 : 4.4) + more / HALF_VIEW);
  camera.lookAt(0, (isNarrow ? 0.45 : -0.1) + more, 0);
  camera.updateProjectionMatrix();
  holder.position.x = pad.position.x = aspect > 1.9 ? 0.55 : 0;
}

function move({ pad, holder, ship, glows }: Studio, now: number): void {
  const t = now / 1000;
  const passed = Math.min(0.05, t - turntable.drawnAt);
  turntable.drawnAt = t;
  turntable.yaw += turntable.spin * passed;
  holder.rotation.set(0.04 * Math.sin(1.3 * t), turntable.yaw, 0.05 * Math.sin(0.9 * t));
  holder.position.y = 0.06 * Math.sin(1.6 * t);
  pad.rotation.y = 0.2 * t;
  for (const [i, { sprite, size }] of glows.entries())
    sprite.scale.setScalar(size * (0.9 + 0.08 * Math.sin(18 * t + i)));
  if (ship) moveUpgrades(ship, t);
}

/** Where the renderer leaves edges jagged, as on phones, the mean of four looks, each a part of a dot aside, smooths them. */
const STRAIGHT = [[0, 0]] as const;
const SHIFTED = [
  [-0.125, -0.375],
  [0.375, -0.125],
  [0.125, 0.375],
  [-0.375, 0.125],
] as const;

const screen = new Vector2();
const viewport = new Vector4();
const clearColor = new Color();

/** Draws the studio in a corner of the screen and copies it into the page. */
function take({ scene, camera }: Studio, canvas: HTMLCanvasElement): void {
  const { renderer } = stage;
  renderer.getDrawingBufferSize(screen);
  const ratio = runtimeProfile.isMobile ? 1 : Math.min(2, devicePixelRatio);
  const fit = Math.min(ratio, screen.x / canvas.clientWidth, screen.y / canvas.clientHeight);
  const width = Math.floor(canvas.clientWidth * fit);
  const height = Math.floor(canvas.clientHeight * fit);
  if (canvas.width !== width) canvas.width = width;
  if (canvas.height !== height) canvas.height = height;

  const scale = renderer.getPixelRatio();
  const alpha = renderer.getClearAlpha();
  const exposure = renderer.toneMappingExposure;
  renderer.getClearColor(clearColor);
  renderer.getViewport(viewport);
  renderer.setClearColor(0, 0);
  renderer.toneMappingExposure = 1.05;
  renderer.setViewport(0, 0, width / scale, height / scale);
  renderer.setScissor(0, 0, width / scale, height / scale);
  renderer.setScissorTest(true);
  scene.environment = stage.scene.environment;
  scene.environmentIntensity = 0.35;
  const copy = canvas.getContext("2d") as CanvasRenderingContext2D;
  const looks = renderer.getContextAttributes().antialias ? STRAIGHT : SHIFTED;
  copy.globalAlpha = 1 / looks.length;
  copy.globalCompositeOperation = "lighter";
  copy.clearRect(0, 0, width, height);
  for (const [x, y] of looks) {
    camera.setViewOffset(width, height, x, y, width, height);
    renderer.render(scene, camera);
    copy.drawImage(renderer.domElement, 0, screen.y - height, width, height, 0, 0, width, height);
  }
  renderer.setScissorTest(false);
  renderer.setViewport(viewport);
  renderer.toneMappingExposure = exposure;
  renderer.setClearColor(clearColor, alpha);
}

on("draw", (now) => {
  if (!isMenuShown()) return;
  const canvas = page.menu.querySelector<HTMLCanvasElement>(".dv-page.active canvas.dv-turntable");
  const hero = canvas && HEROES.find(({ id }) => id === canvas.dataset.ship);
  const template = hero && templateOf(hero.id);
  if (!template || !canvas.clientWidth || !canvas.clientHeight) return;
  studio ??= openStudio();
  place(studio, hero, template);
  frame(studio, canvas);
  move(studio, now);
  take(studio, canvas);
});
