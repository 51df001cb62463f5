/**
 * A rotating 3D view of a ship with its current paint, gun and upgrades, for the pages of the menu. It uses the game's
 * renderer, because a second WebGL context would be expensive: before each frame the ship is drawn into a corner of the
 * screen and copied from there to the page. Then the scene overwrites that corner.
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
  type Texture,
  Vector2,
  Vector4,
} from "three";
import { glowMaterial } from "../../combat/ships/flame-materials";
import { createHull } from "../../combat/ships/friendly-ship";
import { unpaintedEngineColor } from "../../combat/ships/player-ship";
import { paintShip } from "../../combat/ships/ship-colours";
import { type ShipTemplate, tryShipTemplate } from "../../combat/ships/ship-template";
import { buildTurret } from "../../combat/ships/turret-model";
import { animateUpgrades, decorate } from "../../combat/ships/upgrade-parts";
import { page } from "../../core/browser/page-elements";
import { runtimeProfile } from "../../core/browser/runtime-profile";
import { on } from "../../core/moments";
import { getUnlockedShipSkills, getWeaponLevel, weaponTier } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { stage } from "../../core/state/stage";
import { HEROES, type HeroRow } from "../../core/tables";
import { getGlowTexture } from "../../engine/effects/shared-materials";
import { disposeObject3D } from "../../engine/scene/disposal";
import { isMenuShown } from "./screens";

/** Length of the longer side of every ship. */
const SHIP_SIZE = 3.2;
/** Radians per second. */
const SPIN = 0.35;
const RADIANS_PER_PIXEL = 0.012;

/** `yaw` in radians, `spin` in radians per second, `drawnAt` in seconds. */
export const turntable = { yaw: 0.7, spin: SPIN, drawnAt: 0 };

/** Shows a ship on a page. Drag it to rotate it. */
export function turntableView({ id, name, previewSprite }: HeroRow): TemplateResult {
  if (!tryShipTemplate(id)) return html`<img class="dv-turntable" src=${previewSprite} alt=${name} />`;
  return html`<canvas class="dv-turntable" data-ship=${id} role="img" aria-label=${name} @pointerdown=${startDragging}></canvas>`;
}

function startDragging({ clientX }: PointerEvent): void {
  const { yaw } = turntable;
  turntable.spin = 0;
  const listeners = new AbortController();
  const { signal } = listeners;
  const drag = (event: PointerEvent) => {
    turntable.yaw = yaw + RADIANS_PER_PIXEL * (event.clientX - clientX);
  };
  const release = () => {
    turntable.spin = SPIN;
    listeners.abort();
  };
  window.addEventListener("pointermove", drag, { signal });
  window.addEventListener("pointerup", release, { signal });
  window.addEventListener("pointercancel", release, { signal });
}

/** The scene around the ship. Created when the first ship is shown. */
interface Studio {
  scene: Scene;
  camera: PerspectiveCamera;
  rim: DirectionalLight;
  pad: Group;
  /** The parent of the ship. Its rotation and position are animated. */
  holder: Group;
  ship: Group | null;
  /** The ship's highest point. */
  top: number;
  engineGlows: { sprite: Sprite; size: number }[];
  look: readonly unknown[];
}

let studio: Studio | undefined;

function createStudio(): Studio {
  const scene = new Scene();
  const key = new DirectionalLight(0xffffff, 1.6 * Math.PI);
  key.position.set(3, 5, 4);
  const rim = new DirectionalLight(0x7fd8ff, 1.1 * Math.PI);
  rim.position.set(-4, 2, -5);
  const pad = new Group();
  pad.position.y = -0.62;
  const light = { transparent: true, blending: AdditiveBlending, depthWrite: false, side: DoubleSide } as const;
  const addToPad = (geometry: PlaneGeometry | RingGeometry, opacity: number, map: Texture | null = null) =>
    pad.add(new Mesh(geometry.rotateX(-Math.PI / 2), new MeshBasicMaterial({ ...light, opacity, map })));
  addToPad(new PlaneGeometry(3, 3), 0.16, getGlowTexture());
  addToPad(new RingGeometry(1.22, 1.25, 96), 0.45);
  addToPad(new RingGeometry(1.42, 1.435, 96), 0.18);
  const holder = new Group();
  scene.add(new HemisphereLight(0xcfe6ff, 0x1a2230, 0.85 * Math.PI), key, rim, pad, holder);
  return {
    scene,
    camera: new PerspectiveCamera(FIELD_OF_VIEW, 1, 0.1, 60),
    rim,
    pad,
    holder,
    ship: null,
    top: 0,
    engineGlows: [],
    look: [],
  };
}

/** Everything that a ship's look depends on. */
export function lookOf(hero: HeroRow): readonly unknown[] {
  const tier = weaponTier(getWeaponLevel(progress.weapon));
  return [hero, progress.weapon, tier, progress.cosmetic, progress.shipColors, progress.shipSkills];
}

export const isSameLook = (a: readonly unknown[], b: readonly unknown[]) => a.every((value, i) => value === b[i]);

/** Returns the scene with this ship in it. The ship is only rebuilt if its look has changed. */
export function studioWith(hero: HeroRow, template: ShipTemplate): Studio {
  studio ??= createStudio();
  const look = lookOf(hero);
  if (!isSameLook(look, studio.look)) updateShip(studio, hero, template);
  studio.look = look;
  return studio;
}

function updateShip(studio: Studio, hero: HeroRow, template: ShipTemplate): void {
  if (studio.ship) {
    studio.holder.remove(studio.ship);
    disposeObject3D(studio.ship);
  }
  const engineColor = unpaintedEngineColor(hero, template);
  const ship = createHull(template, SHIP_SIZE, engineColor);
  const turret = buildTurret(progress.weapon, weaponTier(getWeaponLevel(progress.weapon)));
  turret.position.set(...template.mount);
  ship.add(turret);
  studio.engineGlows = template.engines.map(({ position, radius }) => {
    const sprite = new Sprite(glowMaterial(engineColor, 1));
    sprite.position.copy(position).z -= 0.9 * radius;
    Object.assign(sprite.userData, { shipColorPart: "trail", hdOriginalColor: engineColor });
    ship.add(sprite);
    const size = 3.2 * radius;
    sprite.scale.setScalar(size);
    return { sprite, size };
  });
  decorate(ship, template, getUnlockedShipSkills(hero.id), engineColor);
  paintShip(ship);
  studio.ship = ship;
  studio.top = new Box3().setFromObject(ship).max.y;
  studio.holder.add(ship);

  const accent = new Color(hero.accent).convertSRGBToLinear();
  for (const part of studio.pad.children) (part as Mesh<PlaneGeometry, MeshBasicMaterial>).material.color.copy(accent);
  studio.rim.color.copy(accent);
}

const FIELD_OF_VIEW = 30;
/** Half of the visible height at distance 1. */
const HALF_VIEW = Math.tan(MathUtils.degToRad(FIELD_OF_VIEW / 2));
const aspectOf = ({ clientWidth, clientHeight }: Element) => clientWidth / clientHeight;

/**
 * Fits the ship into the canvas. In narrow views the camera is further away. In wide views the ship is further right, to
 * leave space for text. For tall ships the view is extended upwards.
 */
function updateCamera({ camera, pad, holder, top }: Studio, canvas: HTMLCanvasElement): void {
  const aspect = aspectOf(canvas);
  // The parent also contains the text above the ship, unless it has no box of its own.
  const parent = canvas.parentElement;
  const isNarrow = Math.min(aspect, parent?.clientHeight ? aspectOf(parent) : aspect) < 1.4;
  const extraHeight = Math.max(0, top - (isNarrow ? 2 : 1)) / 2;
  camera.aspect = aspect;
  camera.position.set(0, 1.15, (isNarrow ? 6.4 : 4.4) + extraHeight / HALF_VIEW);
  camera.lookAt(0, (isNarrow ? 0.45 : -0.1) + extraHeight, 0);
  camera.updateProjectionMatrix();
  holder.position.x = pad.position.x = aspect > 1.9 ? 0.55 : 0;
}

function animate({ pad, holder, ship, engineGlows }: Studio, now: number): void {
  const seconds = now / 1000;
  const elapsed = Math.min(0.05, seconds - turntable.drawnAt);
  turntable.drawnAt = seconds;
  turntable.yaw += turntable.spin * elapsed;
  holder.rotation.set(0.04 * Math.sin(1.3 * seconds), turntable.yaw, 0.05 * Math.sin(0.9 * seconds));
  holder.position.y = 0.06 * Math.sin(1.6 * seconds);
  pad.rotation.y = 0.2 * seconds;
  for (const [i, { sprite, size }] of engineGlows.entries())
    sprite.scale.setScalar(size * (0.9 + 0.08 * Math.sin(18 * seconds + i)));
  if (ship) animateUpgrades(ship, seconds);
}

const screen = new Vector2();
const viewport = new Vector4();
const clearColor = new Color();

/** Adapts the canvas to its size on the page. It can't be larger than the screen. */
function updateSize(canvas: HTMLCanvasElement): void {
  stage.renderer.getDrawingBufferSize(screen);
  const ratio = runtimeProfile.isMobile ? 1 : Math.min(2, devicePixelRatio);
  const fit = Math.min(ratio, screen.x / canvas.clientWidth, screen.y / canvas.clientHeight);
  const width = Math.floor(canvas.clientWidth * fit);
  const height = Math.floor(canvas.clientHeight * fit);
  if (canvas.width !== width) canvas.width = width;
  if (canvas.height !== height) canvas.height = height;
}

/** Renders the ship into a corner of the screen and copies it to the canvas. */
export function renderTo(canvas: HTMLCanvasElement, scene: Scene, camera: PerspectiveCamera): void {
  const { renderer } = stage;
  const { width, height } = canvas;
  renderer.getDrawingBufferSize(screen);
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
  renderer.render(scene, camera);
  const copy = canvas.getContext("2d") as CanvasRenderingContext2D;
  copy.clearRect(0, 0, width, height);
  copy.drawImage(renderer.domElement, 0, screen.y - height, width, height, 0, 0, width, height);
  renderer.setScissorTest(false);
  renderer.setViewport(viewport);
  renderer.toneMappingExposure = exposure;
  renderer.setClearColor(clearColor, alpha);
}

on("draw", (now) => {
  if (!isMenuShown()) return;
  const canvas = page.menu.querySelector<HTMLCanvasElement>(".dv-page.active canvas.dv-turntable");
  const hero = canvas && HEROES.find(({ id }) => id === canvas.dataset.ship);
  const template = hero && tryShipTemplate(hero.id);
  if (!template || !canvas.clientWidth || !canvas.clientHeight) return;
  const studio = studioWith(hero, template);
  updateCamera(studio, canvas);
  animate(studio, now);
  updateSize(canvas);
  renderTo(canvas, studio.scene, studio.camera);
});
