/** The Three.js objects and audio nodes that the whole game shares. They are created once at start-up. */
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

interface Stage {
  scene: Scene;
  camera: PerspectiveCamera;
  renderer: WebGLRenderer;
  canvas: HTMLCanvasElement;

  /** The player's ship. It is rebuilt when the player picks another one. */
  player: Group;
  /** Child of `player` that effects are attached to. */
  playerBody: Object3D;
  carrierShieldMesh: Mesh | null;
  combatLight: PointLight | null;

  // The plain deck, shown only if the carrier model can't be built
  ground: Object3D | null;
  realmRing: Mesh | null;
  platformLines: Object3D | null;
  flightStreaks: Object3D | null;
  deckEngineWake: Object3D | null;
  carrierPlatformModel: Object3D | null;

  // The sky
  starField: Points | null;
  starFieldFar: Points | null;
  panoramaSky: Mesh<SphereGeometry, MeshBasicMaterial> | null;
  visualBackdrops: Points | null;

  // Loaded and painted assets
  rockGeometries: BufferGeometry[];
  /** Geometries of loaded models by key; null if loading failed. */
  assetModelGeometries: Record<string, BufferGeometry | null>;
  /** Textures by key. They are never disposed. */
  textureCache: Record<string, Texture>;
  virizaSurfaceBumpTexture: Texture | null;

  /** Null without sound. */
  audioContext: AudioContext | null;
  masterGainNode: GainNode | null;
  musicGainNode: GainNode | null;
  sfxGainNode: GainNode | null;
}

/** The fields that are missing here are set by the end of start-up. */
export const stage = {
  carrierShieldMesh: null,
  combatLight: null,
  ground: null,
  realmRing: null,
  platformLines: null,
  flightStreaks: null,
  deckEngineWake: null,
  carrierPlatformModel: null,
  starField: null,
  starFieldFar: null,
  panoramaSky: null,
  visualBackdrops: null,
  rockGeometries: [],
  assetModelGeometries: {},
  textureCache: {},
  virizaSurfaceBumpTexture: null,
  audioContext: null,
  masterGainNode: null,
  musicGainNode: null,
  sfxGainNode: null,
} satisfies Partial<Stage> as unknown as Stage;

/** After that, nothing can be drawn until the browser restores the context, not even into a texture: three.js throws. */
export const isContextLost = () => stage.renderer.getContext().isContextLost();
