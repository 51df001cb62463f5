/** How the shots of each gun look in flight. */
import type { WeaponId } from "../../core/tables";

/** A: a missile with a bright exhaust; B: a bolt of energy; C: a dark missile with a neon flame. */
export type MissileStyle = "A" | "B" | "C";

export interface MissileLook {
  style: MissileStyle;
  color: number;
  accent: number;
  /** Size factor of the whole shot, and another factor on its length. */
  size: number;
  len: number;
  /** Length of the trail. */
  trail: number;
  /** Only used by missiles (styles A and C). */
  nose: "cone" | "spike" | "ball" | "gem";
}

const look = (
  style: MissileStyle,
  color: number,
  accent: number,
  size: number,
  len: number,
  trail: number,
  nose: MissileLook["nose"] = "cone",
): MissileLook => ({ style, color, accent, size, len, trail, nose });

export const MISSILE_LOOKS: Readonly<Record<WeaponId, MissileLook>> = {
  pulse: look("B", 0x49f5ff, 0xffffff, 0.8, 1, 8),
  spark: look("A", 0xfff27a, 0xff9b42, 0.68, 0.9, 6),
  rail: look("C", 0xbfd6ff, 0x49f5ff, 0.85, 1.8, 12, "spike"),
  tri: look("C", 0xffa31a, 0xfff2a8, 0.82, 1, 8),
  plasma: look("B", 0x3dff8a, 0xb6ffd2, 1.12, 0.9, 9, "ball"),
  laser: look("B", 0xff4d4d, 0xfff2a8, 0.75, 1.5, 10, "spike"),
  frost: look("B", 0x9ee7ff, 0xffffff, 0.9, 1, 9, "gem"),
  solar: look("A", 0xff9b42, 0xfff27a, 1, 1, 10),
  void: look("B", 0x3a86ff, 0xd8ecff, 1.08, 1, 10, "gem"),
  nova: look("C", 0xffd34f, 0xffffff, 1.28, 1.1, 13),
};
