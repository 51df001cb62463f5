/** The state of the carrier's defence: purchases of this run, bonuses from talents, active turrets, shots and dome. */
import type { Vector3 } from "three";
import type { VirizaRecord } from "../../core/state/records";

export const MAX_TURRETS = 4;

export const defenseRun = {
  /** Turrets bought in this run. */
  turrets: 0,
  /** Charges of the emergency shield. */
  charges: 1,
  /** The last sector (counted from 1) that gave its free charge. */
  chargeSector: 0,
};

export const defenseMods = {
  /** Multiplier for the turrets' rate of fire. */
  rate: 1,
  /** Extra duration of the dome, in ms. */
  dome: 0,
  /** Multiplier for all prices. */
  price: 1,
};

export interface DeckTurret {
  /** 0 to 3. */
  corner: number;
  position: Vector3;
  yaw: number;
  /** Elevation of the barrels. */
  pitch: number;
  /** 1 right after a shot. */
  recoil: number;
  /** Time when it can fire again, on the run's clock. */
  next: number;
  target: VirizaRecord | null;
  /** Number of shots so far: the barrels take turns. */
  fired: number;
}

export interface TurretShot {
  position: Vector3;
  velocity: Vector3;
  target: VirizaRecord;
  /** Steps left. */
  life: number;
  damage: number;
}

/**
 * What is currently active. The dome's times are from `clock.now()`, which doesn't stop in a pause, so the dome also
 * runs out behind a menu.
 */
export const defenseState = {
  turrets: [] as DeckTurret[],
  shots: [] as TurretShot[],
  domeUntil: 0,
  domeAt: 0,
  /** When the dome was last hit; 0 = never. */
  domeHitAt: 0,
  /** When the dome was last triggered automatically. */
  lastAuto: Number.NEGATIVE_INFINITY,
};
