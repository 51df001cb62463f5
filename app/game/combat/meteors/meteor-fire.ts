/** The fire of all falling meteors, in one draw call: a glow around the rock and a long flame behind it. */
import { Color, NormalBlending, ShaderMaterial } from "three";
import type { VirizaVisual } from "../../core/state/records";
import { run } from "../../core/state/run";
import { CLOUD_NOISE, cloudUniforms } from "../../engine/effects/cloud-noise";
import { InstanceBatch } from "../../engine/effects/instance-batch";
import { SHIP_FADE, shipFadeUniforms } from "../../engine/effects/ship-fade";
import { meteorLight } from "../../engine/scene/lights";
import { visibleRadius } from "./meteor-look";

/** The length of a flame, in radii of its meteor. */
const LENGTH = 6;
/** The radius of the glow, in radii of its meteor. */
const HALO = 1.85;
/** The width of the flame's end, as a share of the glow's. */
const TIP = 0.5;

const time = { value: 0 };

const VERTEX = /* glsl */ `
  attribute vec4 head;    // position and radius
  attribute vec4 wake;    // unit vector back along the fall, and a phase
  attribute vec4 flame;   // colour and opacity
  attribute vec3 core;
  varying vec2 vSpot;     // in radii: across, and back along the fall
  varying float vPhase;
  varying vec4 vFlame;
  varying vec3 vDeep;
  varying vec3 vCore;
  varying float vLength;

  void main() {
    vSpot = position.xy * vec2(${HALO}, position.y < 0.0 ? ${HALO} : ${LENGTH.toFixed(1)});
    if (position.y > 0.5) vSpot.x *= ${TIP};
    vPhase = wake.w;
    vFlame = flame;
    vDeep = pow(flame.rgb, vec3(2.6));
    vCore = core;
    vec3 eye = normalize(cameraPosition - head.xyz);
    vec3 side = normalize(cross(wake.xyz, eye));
    // When the camera looks along the flame, it would hide the rock, so it fades out and only the glow stays.
    float end = dot(eye, wake.xyz);
    vLength = 1.0 - smoothstep(0.7, 1.0, abs(end));
    vec3 back = position.y < 0.0 ? cross(eye, side) : wake.xyz;
    vec3 place = head.xyz + (side * vSpot.x + back * vSpot.y) * head.w;
    gl_Position = projectionMatrix * viewMatrix * vec4(place, 1.0);
    // The fire is drawn behind the rock, so that the rock stands out against it. Near the deck, the lower half of the
    // glow moves forward, because otherwise the deck's plates would cut it off in a straight line.
    float landing = smoothstep(2.4, 0.8, head.y / head.w);
    float forward = position.y < 0.0 ? mix(-0.15, 1.5, landing) : -0.15;
    vec4 behind = projectionMatrix * viewMatrix * vec4(head.xyz + eye * head.w * forward, 1.0);
    gl_Position.z = behind.z / behind.w * gl_Position.w;
  }
`;

const FRAGMENT = /* glsl */ `
  uniform float time;
  uniform float meteorLight;
  varying vec2 vSpot;
  varying float vPhase;
  varying vec4 vFlame;
  varying vec3 vDeep;
  varying vec3 vCore;
  varying float vLength;

  ${SHIP_FADE}

  ${CLOUD_NOISE}

  void main() {
    float along = vSpot.y / ${LENGTH.toFixed(1)};
    float up = max(0.0, along);
    // Tongues of fire run along the flame and sway more towards its end.
    float flow = time * 0.085 + vPhase * 7.0;
    float sway = (cloud(vec2(vSpot.y * 0.55 - flow * 1.7, vPhase)) - 0.5) * 1.5 * up;
    float width = mix(1.25, 0.12, smoothstep(0.0, 1.0, up));
    float across = abs(vSpot.x + sway) / width;
    vec2 stream = vec2((vSpot.x + sway) * 1.9, vSpot.y * 0.7 - flow * 3.0);
    float tongues = 0.62 * cloud(stream) + 0.38 * cloud(stream * vec2(2.3, 1.7) + 5.0);
    float body = smoothstep(1.05, 0.25, across + (tongues - 0.42) * (0.7 + 1.5 * up));
    float fire = body * smoothstep(1.0, 0.5, up + (tongues - 0.5) * 0.7) * smoothstep(-0.09, 0.05, along) * vLength;

    // The glow around the rock is strongest below it.
    float r = length(vSpot);
    float below = 0.55 + 0.45 * smoothstep(0.6, -1.0, vSpot.y);
    float halo = exp(-max(0.0, r - 0.8) * 2.4) * smoothstep(${HALO}, 1.3, r) * below;

    // From white-hot through the meteor's colour to a dark shade of it.
    float heat = fire * (1.0 - smoothstep(0.0, 0.4, up)) * smoothstep(0.9, 0.0, across);
    vec3 color = mix(vDeep * mix(1.0, 0.5, up), vFlame.rgb, 0.75 * fire * (1.0 - up));
    color = mix(color, vCore, 0.6 * heat);
    float light = max(fire, halo) * besideShip() * meteorLight * vFlame.a;
    gl_FragColor = vec4(color * (0.72 + 0.4 * heat), 1.0);
    #include <tonemapping_fragment>
    #include <colorspace_fragment>
    // Half additive, half opaque, so that it is also visible over a bright deck.
    gl_FragColor = vec4(gl_FragColor.rgb * light, light * 0.45);
  }
`;

export const fires = new InstanceBatch(
  "meteor fire",
  { head: 4, wake: 4, flame: 4, core: 3 },
  new ShaderMaterial({
    uniforms: { time, meteorLight, ...cloudUniforms, ...shipFadeUniforms },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthWrite: false,
    blending: NormalBlending,
    premultipliedAlpha: true,
  }),
  64,
);

const color = new Color();

/** Updates the fires of all meteors for the next frame. */
export function drawFires(frameScale: number): void {
  time.value += frameScale;
  for (const meteor of run.obstacles) {
    const { mesh, speed, drift } = meteor;
    const { phase, colours, opacity } = mesh.userData.virizaVisual as VirizaVisual;
    const at = fires.next();
    const { numbers } = fires;
    mesh.position.toArray(numbers, at);
    numbers[at + 3] = visibleRadius(meteor) * 0.82;
    const pace = Math.hypot(speed, drift) || 1;
    numbers[at + 4] = -drift / pace;
    numbers[at + 5] = speed / pace || 1;
    numbers[at + 6] = 0;
    numbers[at + 7] = phase;
    color.set(colours.glow).toArray(numbers, at + 8);
    numbers[at + 11] = opacity;
    color.set(colours.core).toArray(numbers, at + 12);
  }
  fires.upload();
}
