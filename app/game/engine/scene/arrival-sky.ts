/**
 * The sky behind the gate, which only the ending shows: the planet Talmera, lit by its own sun, and other stars. It is
 * built when the ending begins, and disposed when it closes.
 */
import {
  BackSide,
  BoxGeometry,
  Group,
  Mesh,
  OrthographicCamera,
  PlaneGeometry,
  ShaderMaterial,
  Vector2,
  Vector3,
  WebGLRenderTarget,
} from "three";
import { on } from "../../core/moments";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { isContextLost, stage } from "../../core/state/stage";
import { getQualityNumber } from "./quality";
import { createSkyStars } from "./sky-stars";
import { MIST } from "./sky-wisps";

/** Where the planet's centre is, and its radius as an angle. Everything here is so far away that it has no distance. */
const CENTRE = new Vector3(-0.06, -0.47, -1).normalize();
const RADIUS = 0.56;
const SUN = new Vector3(0.8, 0.6, 0.42).normalize();
const RIGHT = new Vector3(0, 1, 0).cross(CENTRE).normalize().negate();
const UP = RIGHT.clone().cross(CENTRE);
/** How long the planet takes to come out of the dark, in ms. */
const DAWN_MS = 2400;

const BOX = /* glsl */ `
  varying vec3 vWay;
  void main() {
    vWay = position;
    gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
    gl_Position.z = gl_Position.w; // behind everything else
  }
`;

/** The map shows the planet from the front, as a disc of radius 1 that reaches beyond the map's edges at this distance. */
const MAP_RADIUS = "0.74";

/** The map of the planet: height of the land in red, clouds in green. Its noise is too expensive for every frame. */
const MAP = /* glsl */ `
  varying vec2 vUv;
  ${MIST}
  const mat3 turn = mat3(0.36, -0.8, 0.48, 0.48, 0.6, 0.64, -0.8, 0.0, 0.6);

  float layers(vec3 at) {
    float sum = 0.0;
    float share = 0.5;
    for (int octave = 0; octave < 7; octave++) {
      sum += share * mist(at);
      at = turn * at * 2.03 + 3.7;
      share *= 0.53;
    }
    return sum;
  }

  void main() {
    vec2 at = (vUv * 2.0 - 1.0) * ${MAP_RADIUS};
    float square = dot(at, at);
    vec3 place = vec3(2.0 * at, 1.0 - square) / (1.0 + square);
    float land = layers(place * 2.3 + 4.0);
    vec3 wind = place * vec3(2.2, 3.6, 2.2) + 11.0;
    wind += 0.9 * vec3(mist(place * 2.6 + 1.0), mist(place * 2.9 + 7.0), mist(place * 2.4 + 5.0));
    float clouds = layers(wind);
    gl_FragColor = vec4(land, clouds, 0.0, 1.0);
  }
`;

const SKY = /* glsl */ `
  uniform sampler2D map;
  uniform vec3 centre, right, up, sun;
  uniform float radius, dawn;
  uniform vec2 drift;
  varying vec3 vWay;
  #include <common>
  #include <dithering_pars_fragment>

  void main() {
    vec3 way = normalize(vWay);
    // The point of the planet in this direction, or the closest one. Its radius is 1.
    float distance = 1.0 / sin(radius);
    float along = distance * dot(way, centre);
    float beside = length(way * along - centre * distance);
    float depth = sqrt(max(0.0, 1.0 - beside * beside));
    vec3 normal = normalize(way * (along - depth) - centre * distance);
    float height = dot(normal, sun);
    float day = smoothstep(-0.16, 0.75, height);

    vec2 at = vec2(dot(normal, right), dot(normal, up)) / (1.0 - dot(normal, centre));
    at = 0.5 + 0.5 * at / ${MAP_RADIUS} + drift;
    vec2 paint = texture2D(map, at).rg;
    float cloud = smoothstep(0.47, 0.74, paint.g);
    float shade = smoothstep(0.47, 0.74, texture2D(map, at + vec2(0.007, 0.006)).g);
    float land = smoothstep(0.49, 0.515, paint.r);

    vec3 sea = mix(vec3(0.01, 0.07, 0.12), vec3(0.03, 0.22, 0.25), smoothstep(0.36, 0.5, paint.r));
    vec3 ground = mix(vec3(0.08, 0.2, 0.13), vec3(0.32, 0.33, 0.22), smoothstep(0.5, 0.64, paint.r));
    vec3 color = mix(sea, ground, land) * (1.0 - 0.55 * shade);
    float glint = max(0.0, dot(reflect(way, normal), sun));
    glint *= glint * glint;
    glint *= glint;
    color += vec3(0.34, 0.36, 0.3) * glint * glint * (1.0 - land);
    color = mix(color, vec3(0.78, 0.86, 0.88), 0.92 * cloud);
    // Low sun is red.
    color *= day * mix(vec3(1.0, 0.5, 0.32), vec3(1.0), smoothstep(-0.05, 0.4, height));

    vec3 air = vec3(0.36, 0.86, 0.9);
    float edge = 1.0 + dot(normal, way);
    color += air * day * (0.05 + 0.75 * edge * edge * edge);

    // Space, with the band of a galaxy.
    float band = dot(way, vec3(0.5, 0.82, -0.28));
    float dust = texture2D(map, 0.5 + 0.42 * way.xy).g;
    vec3 space = vec3(0.008, 0.012, 0.03) + vec3(0.16, 0.15, 0.2) * exp(-16.0 * band * band) * dust * dust;
    float above = max(0.0, beside - 1.0);
    space += air * day * (0.6 * exp(-90.0 * above) + 0.22 * exp(-14.0 * above)) * step(0.0, along);

    float cover = along > 0.0 ? clamp((1.0 - beside) / fwidth(beside) + 0.5, 0.0, 1.0) : 0.0;
    gl_FragColor = vec4(mix(space, color, cover) * dawn, 1.0);
    #include <dithering_fragment>
  }
`;

interface ArrivalSky {
  group: Group;
  map: WebGLRenderTarget;
  material: ShaderMaterial;
  isMapped: boolean;
  /** 0 before the jump. */
  shownAt: number;
}

let sky: ArrivalSky | undefined;

/** Everything that belongs to the sectors' sky. */
const sectorSky = () => [
  stage.panoramaSky,
  stage.starField,
  stage.starFieldFar,
  stage.visualBackdrops,
  stage.scene.getObjectByName("spaceLifeBackdrop"),
];

/** Builds the sky, still hidden. */
export function prepareArrivalSky(): void {
  if (sky) return;
  const size = getQualityNumber(1024, 2048, 2048);
  const map = new WebGLRenderTarget(size, size, { depthBuffer: false });
  const material = new ShaderMaterial({
    uniforms: {
      map: { value: map.texture },
      centre: { value: CENTRE },
      right: { value: RIGHT },
      up: { value: UP },
      sun: { value: SUN },
      radius: { value: RADIUS },
      drift: { value: new Vector2() },
      dawn: { value: 0 },
    },
    vertexShader: BOX,
    fragmentShader: SKY,
    side: BackSide,
    depthWrite: false,
    dithering: true,
  });
  const box = new Mesh(new BoxGeometry(100, 100, 100), material);
  box.renderOrder = DRAW_ORDER.sky;
  const stars = createSkyStars(100, (way) => way.angleTo(CENTRE) > RADIUS);
  const group = new Group().add(box, stars);
  group.visible = false;
  stage.scene.add(group);
  sky = { group, map, material, isMapped: false, shownAt: 0 };
}

function drawMap(target: WebGLRenderTarget): void {
  const material = new ShaderMaterial({
    vertexShader: "varying vec2 vUv; void main() { vUv = uv; gl_Position = vec4(position.xy, 0.0, 1.0); }",
    fragmentShader: MAP,
  });
  const plane = new Mesh(new PlaneGeometry(2, 2), material);
  stage.renderer.setRenderTarget(target);
  stage.renderer.render(plane, new OrthographicCamera());
  stage.renderer.setRenderTarget(null);
  plane.geometry.dispose();
  material.dispose();
}

/** Switches between this sky and that of the sector. */
export function showArrivalSky(isShown: boolean): void {
  if (!sky) return;
  sky.group.visible = isShown;
  for (const part of sectorSky()) if (part) part.visible = !isShown;
}

/** Disposes it. The sector's sky is back afterwards. */
export function removeArrivalSky(): void {
  if (!sky) return;
  showArrivalSky(false);
  stage.scene.remove(sky.group);
  for (const part of sky.group.children as Mesh<BoxGeometry, ShaderMaterial>[]) {
    part.geometry.dispose();
    part.material.dispose();
  }
  sky.map.dispose();
  sky = undefined;
}

/** Draws the planet's map again with the next frame, after the WebGL context was lost. */
export function resetArrivalSky(): void {
  if (sky) sky.isMapped = false;
}

on("draw", (now) => {
  if (!sky) return;
  const { group, map, material, isMapped } = sky;
  if (!isMapped && !isContextLost()) {
    drawMap(map);
    sky.isMapped = true;
  }
  if (!group.visible) return;
  sky.shownAt ||= now;
  group.position.copy(stage.camera.position);
  const { drift, dawn } = material.uniforms as { drift: { value: Vector2 }; dawn: { value: number } };
  dawn.value = Math.min(1, (now - sky.shownAt) / DAWN_MS);
  drift.value.x = 0.12 * Math.sin(0.000012 * (now - sky.shownAt));
});
