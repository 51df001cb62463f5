/** What the other rooms and the console may ask about flight. */
import type { Object3D, Vector3 } from "three";
import { clock } from "../../core/loop/clock";
import { publish } from "../../core/services";
import { DASH_CHARGES, dashState, dashText } from "./dash";
import { addFollower, drawingDiagnostics, removeFollower, smooth } from "./draw-between-steps";
import { HANDLING, type Handling, handling } from "./hull-handling";
import { perfectDodges } from "./perfect-dodge";
import { timeScale } from "./slow-motion";
import { threatAt } from "./threats";

export interface FlightService {
  version: string;
  /** Dash charges a run starts with. */
  maxCharges: number;
  /** How a hull flies, by default the flown one. */
  handling(heroId?: string): Handling;
  handlingTable(): Readonly<Record<string, Handling>>;
  /** `nextSec`: whole seconds to the next charge. */
  dashState(): ReturnType<typeof dashState>;
  /** The dash for the HUD, and for the touch button. */
  dashText(): string;
  touchText(): string;
  /** Speed of the simulation, 0.3 to 1. */
  timeScale(now?: number): number;
  /** Objects that are drawn gliding with the ship. */
  addFollower(object: Object3D): void;
  removeFollower(object: Object3D): void;
  /** Since the page was opened. */
  perfectDodges(): number;
  /** Draws between two steps. */
  smooth: boolean;
  /** What the last draw did between the steps. */
  debug(): ReturnType<typeof drawingDiagnostics>;
  /** Whether something is about to strike a spot. */
  _threatAt(spot: Vector3): boolean;
}

declare module "../../core/services" {
  interface Services {
    virizaFlight: FlightService;
  }
}

publish("virizaFlight", {
  version: "1.3.12",
  maxCharges: DASH_CHARGES,
  handling,
  handlingTable: () => HANDLING,
  dashState,
  dashText: () => dashText(),
  touchText: () => dashText("DASH"),
  timeScale: (now = clock.now()) => timeScale(now),
  addFollower,
  removeFollower,
  perfectDodges,
  smooth,
  debug: drawingDiagnostics,
  _threatAt: threatAt,
});
