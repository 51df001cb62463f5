/** Decides which parts of shots and coins can share a batch: parts that differ only in position, colour and opacity. */
import { Material, type Mesh, Object3D } from "three";
import type { Part, PartMaterial } from "./part-batch";

/** The colour texture is missing here: parts with the same one can share a batch. */
const TEXTURES = [
  "alphaMap",
  "envMap",
  "lightMap",
  "aoMap",
  "emissiveMap",
  "normalMap",
  "bumpMap",
  "displacementMap",
  "roughnessMap",
  "metalnessMap",
  "specularMap",
  "gradientMap",
];

/** The same key for all parts that can share a batch; empty for a part that needs its own draw call. */
export function partKey(part: Mesh): string {
  if (!isPlain(part) || !isPlainMaterial(part.material as Material)) return "";
  return `${part.geometry.id}|${part.renderOrder}|${materialKey(part as Part)}`;
}

/** The same key for all parts whose batches can share a material. */
export function materialKey({ geometry, material, renderOrder }: Part): string {
  const key: unknown[] = [
    material.type,
    material.map?.id,
    material.blending,
    material.transparent,
    material.depthWrite,
    material.depthTest,
    material.side,
    material.fog,
    material.toneMapped,
    material.alphaTest,
    material.colorWrite,
    material.vertexColors && geometry.attributes.color?.itemSize,
    renderOrder > 0,
  ];
  if ("emissive" in material) {
    const { emissive, emissiveIntensity, metalness, roughness, flatShading } = material;
    key.push(emissive.getHex(), emissiveIntensity, metalness, roughness, flatShading);
  }
  return key.join("|");
}

/** A mesh without shadows, morphs or callbacks, whose geometry is shared and outlives it. */
function isPlain({ geometry, type, castShadow, receiveShadow, onBeforeRender, userData }: Mesh): boolean {
  const { __virizaShared, keepAlive } = geometry.userData;
  const hasSharedGeometry = __virizaShared || keepAlive || userData.disposeGeometry === false;
  const hasMorphs = Object.keys(geometry.morphAttributes).length > 0;
  const isOrdinary = type === "Mesh" && onBeforeRender === Object3D.prototype.onBeforeRender;
  return (
    isOrdinary && hasSharedGeometry && !hasMorphs && !castShadow && !receiveShadow && "position" in geometry.attributes
  );
}

function isPlainMaterial(material: Material): boolean {
  const { wireframe, clippingPlanes, onBeforeCompile } = material as PartMaterial;
  return (
    (material.type === "MeshBasicMaterial" || material.type === "MeshStandardMaterial") &&
    onBeforeCompile === Material.prototype.onBeforeCompile &&
    !wireframe &&
    !clippingPlanes?.length &&
    !TEXTURES.some((slot) => (material as unknown as Record<string, unknown>)[slot])
  );
}
