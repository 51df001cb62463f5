/** An elite is seen from afar: a glow and a ring in its affix's colour, a name over it, and a bubble if it is shielded. */
import { Group, IcosahedronGeometry, NormalBlending, Sprite, SpriteMaterial, TorusGeometry } from "three";
import { DRAW_ORDER } from "../../../core/scene/draw-order";
import type { EnemyRecord } from "../../../core/state/records";
import { givingWay } from "../../../engine/effects/clear-view";
import { GLOW, wearGlow, wearLight } from "../../../engine/effects/worn-light";
import { keepAlive } from "../../../engine/scene/shared-marks";
import type { AffixRow } from "./elite-raiders.data";
import { showName } from "./name-room";
import { nameSign } from "./name-sign";

const ring = () => new TorusGeometry(0.9, 0.03, 6, 48).rotateX(Math.PI / 2);
const ball = () => new IcosahedronGeometry(1.1, 2);

const NAME_HEIGHT = 0.79;

const names = new Map<string, SpriteMaterial>();

export function nameTag({ id, name, color }: AffixRow): Sprite {
  let material = names.get(id);
  if (!material) {
    const map = nameSign(`Elite ${name}`, color, [512, 96], [800, 44]);
    material = keepAlive(
      givingWay(new SpriteMaterial({ map, depthTest: false, depthWrite: false, toneMapped: false })),
    );
    names.set(id, material);
  }
  const tag = new Sprite(material);
  tag.scale.set(4.2, NAME_HEIGHT, 1);
  tag.position.y = 1.8;
  tag.renderOrder = DRAW_ORDER.name;
  return tag;
}

export class EliteLook {
  private readonly fx = new Group();
  private readonly aura;
  private readonly ring;
  private readonly bubble;
  private readonly name;

  /** It comes, leaves and is freed with its ship. */
  constructor(
    private readonly ship: EnemyRecord,
    affix: AffixRow,
  ) {
    const { mesh } = ship;
    this.fx.name = "eliteFx";
    this.fx.scale.setScalar(1 / mesh.scale.x);
    this.aura = wearGlow(this.fx, affix.color, 0.45, 2.6);
    this.ring = wearLight(this.fx, "elite ring", ring, affix.color, 0.85);
    // Added to the deck's blue, all rings would look alike.
    this.ring.material.blending = NormalBlending;
    this.bubble = affix.id === "shielded" ? wearLight(this.fx, "elite bubble", ball, affix.color, 0.18) : null;
    this.name = nameTag(affix);
    this.fx.add(this.name);
    mesh.userData.look.add(this.fx);
  }

  /** One step; `isBlinking` warns of a blast, `shield` is what is left of one, `hit` how fresh its last hit is. */
  step(now: number, isBlinking: boolean, shield: number, hit: number): void {
    showName(this.ship, this.name, NAME_HEIGHT);
    const isBright = Math.sin(0.03 * now) > 0;
    this.ring.rotation.y += 0.03;
    this.aura.material.opacity = GLOW * (isBlinking ? (isBright ? 0.9 : 0.3) : 0.35 + 0.15 * Math.sin(0.006 * now));
    this.aura.scale.setScalar(isBlinking && isBright ? 3.4 : 2.6);
    if (!this.bubble) return;
    this.bubble.visible = shield > 0;
    this.bubble.rotation.y += 0.01;
    this.bubble.material.opacity = 0.1 + 0.1 * shield + 0.3 * hit;
  }
}
