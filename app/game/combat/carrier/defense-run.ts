/** What the carrier's defence has at hand in this run, and what the pilot's talents make of it. */
import type { Vector3 } from "three";
import type { VirizaRecord } from "../../core/state/records";

export const MOST_TURRETS = 4;

export const defenseRun = {
  /** Turrets bought for this run. */
  turrets: 0,
  /** Charges of the emergency shield. */
  charges: 1,
  /** The sector, from 1, whose free charge has been given. */
  chargeSector: 0,
};

export const defenseMods = {
  /** Factor on the turrets' rate of fire. */
  rate: 1,
  /** Milliseconds that the dome holds longer. */
  dome: 0,
  /** Factor on all prices. */
  price: 1,
};

export interface DeckTurret {
  /** 0 to 3. */
  corner: number;
  foot: Vector3;
  yaw: number;
  /** How far the barrels are raised. */
  pitch: number;
  /** 1 right after a shot. */
  recoil: number;
  /** Earliest time of the next shot, as `runNow()` tells it. */
  next: number;
  target: VirizaRecord | null;
  /** Shots so far: the barrels take turns. */
  fired: number;
}

export interface TurretShot {
  place: Vector3;
  velocity: Vector3;
  target: VirizaRecord;
  /** Steps left. */
  life: number;
  damage: number;
}

/** What is live right now. The dome's times are on the game's clock, which a pause does not stop: it runs out meanwhile. */
export const defenseState = {
  turrets: [] as DeckTurret[],
  shots: [] as TurretShot[],
  domeUntil: 0,
  domeAt: 0,
  /** Its last hit; 0 = none. */
  domeHitAt: 0,
  /** When the carrier last tried to raise the dome by itself. */
  lastAuto: Number.NEGATIVE_INFINITY,
};
