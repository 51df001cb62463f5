/** An elite's extra visuals: a glow and a ring in its affix's colour, its name, and a bubble if it is shielded. */
import { Group, IcosahedronGeometry, NormalBlending, Sprite, SpriteMaterial, TorusGeometry } from "three";
import { DRAW_ORDER } from "../../../core/scene/draw-order";
import type { EnemyRecord } from "../../../core/state/records";
import { getOrCreate } from "../../../core/values/maps";
import { attachGlowMesh, attachGlowSprite, GLOW_OPACITY } from "../../../engine/effects/attached-glows";
import { fadeOverShip } from "../../../engine/effects/ship-fade";
import { keepAlive } from "../../../engine/scene/shared-resources";
import type { AffixRow } from "./elite-raiders.data";
import { showName } from "./name-layout";
import { createNameTexture } from "./name-texture";

const ringGeometry = () => new TorusGeometry(0.9, 0.03, 4, 36).rotateX(Math.PI / 2);
const bubbleGeometry = () => new IcosahedronGeometry(1.1, 2);

const NAME_HEIGHT = 0.79;

const names = new Map<string, SpriteMaterial>();

export function createNameTag({ id, name, color }: AffixRow): Sprite {
  const material = getOrCreate(names, id, () => {
    const map = createNameTexture(`Elite ${name}`, color, [512, 96], [800, 44]);
    return keepAlive(fadeOverShip(new SpriteMaterial({ map, depthTest: false, depthWrite: false, toneMapped: false })));
  });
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

  /** Attaches the visuals to the ship's model, so they are removed and disposed with it. */
  constructor(
    private readonly ship: EnemyRecord,
    affix: AffixRow,
  ) {
    const { mesh } = ship;
    this.fx.name = "eliteFx";
    this.fx.scale.setScalar(1 / mesh.scale.x);
    this.aura = attachGlowSprite(this.fx, affix.color, 0.45, 2.6);
    this.ring = attachGlowMesh(this.fx, "elite ring", ringGeometry, affix.color, 0.85);
    // With additive blending over the blue deck, all rings would look the same.
    this.ring.material.blending = NormalBlending;
    this.bubble =
      affix.id === "shielded" ? attachGlowMesh(this.fx, "elite bubble", bubbleGeometry, affix.color, 0.18) : null;
    // Drawn after the ring, so that it also brightens the ring.
    if (this.bubble) this.bubble.renderOrder = DRAW_ORDER.glow;
    this.name = createNameTag(affix);
    this.fx.add(this.name);
    mesh.userData.look.add(this.fx);
  }

  /**
   * Animates the visuals for one step. `isBlinking` warns of an explosion, `shield` is its remaining share, and `hit`
   * falls from 1 to 0 after a hit on the shield.
   */
  step(now: number, isBlinking: boolean, shield: number, hit: number): void {
    showName(this.ship, this.name, NAME_HEIGHT);
    const isBright = Math.sin(0.03 * now) > 0;
    this.ring.rotation.y += 0.03;
    this.aura.material.opacity =
      GLOW_OPACITY * (isBlinking ? (isBright ? 0.9 : 0.3) : 0.35 + 0.15 * Math.sin(0.006 * now));
    this.aura.scale.setScalar(isBlinking && isBright ? 3.4 : 2.6);
    if (!this.bubble) return;
    this.bubble.visible = shield > 0;
    this.bubble.rotation.y += 0.01;
    this.bubble.material.opacity = 0.1 + 0.1 * shield + 0.3 * hit;
  }
}
