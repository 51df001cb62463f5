/** Handles of the scene: filled once at start-up and read by everyone who draws. */
import type {
  BufferGeometry,
  Group,
  Mesh,
  MeshBasicMaterial,
  Object3D,
  PerspectiveCamera,
  PointLight,
  Points,
  Scene,
  SphereGeometry,
  Texture,
  WebGLRenderer,
} from "three";

export interface Stage {
  scene: Scene;
  camera: PerspectiveCamera;
  renderer: WebGLRenderer;
  canvas: HTMLCanvasElement;
  /** The pilot's ship, and the body that things hang on. */
  player: Group;
  playerBody: Object3D;
  ground: Object3D | null;
  realmRing: Mesh | null;
  platformLines: Object3D | null;
  carrierShieldMesh: Mesh | null;
  combatLight: PointLight | null;
  flightStreaks: Object3D | null;
  deckEngineWake: Object3D | null;
  starField: Points | null;
  starFieldFar: Points | null;
  panoramaSky: Mesh<SphereGeometry, MeshBasicMaterial> | null;
  visualBackdrops: Points | null;
  carrierPlatformModel: Object3D | null;
  rockGeometries: BufferGeometry[];
  /** A loaded model's geometry by key, null for one that failed. */
  assetModelGeometries: Record<string, BufferGeometry | null>;
  /** Loaded and painted textures by key; they are never disposed. */
  textureCache: Record<string, Texture>;
  virizaSurfaceBumpTexture: Texture | null;
  /** The page's audio context; null without sound. */
  audioContext: AudioContext | null;
  masterGainNode: GainNode | null;
  musicGainNode: GainNode | null;
  sfxGainNode: GainNode | null;
}

/** `scene`, `camera`, `renderer`, `canvas` and `player` are there from the end of start-up on. */
export const stage = {
  ground: null,
  realmRing: null,
  platformLines: null,
  carrierShieldMesh: null,
  combatLight: null,
  flightStreaks: null,
  deckEngineWake: null,
  starField: null,
  starFieldFar: null,
  panoramaSky: null,
  visualBackdrops: null,
  carrierPlatformModel: null,
  rockGeometries: [],
  assetModelGeometries: {},
  textureCache: {},
  virizaSurfaceBumpTexture: null,
  audioContext: null,
  masterGainNode: null,
  musicGainNode: null,
  sfxGainNode: null,
} as unknown as Stage;
