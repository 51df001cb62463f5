/** Flight data and functions for other folders and the console. */
import type { Object3D, Vector3 } from "three";
import { clock } from "../../core/loop/clock";
import { publish } from "../../core/services";
import { DASH_CHARGES, dashState, dashText } from "./dash";
import { HANDLING, type Handling, handling } from "./hull-handling";
import { perfectDodges } from "./perfect-dodge";
import { addFollower, drawingDiagnostics, removeFollower, smooth } from "./render-interpolation";
import { timeScale } from "./slow-motion";
import { threatAt } from "./threat-prediction";

interface FlightService {
  version: string;
  maxCharges: number;
  /** How a hull flies, by default the current one. */
  handling(heroId?: string): Handling;
  handlingTable(): Readonly<Record<string, Handling>>;
  dashState(): ReturnType<typeof dashState>;
  /** The dash's state as text, for the HUD and for the touch button. */
  dashText(): string;
  touchText(): string;
  /** Speed of the simulation, 0.3 to 1. */
  timeScale(now?: number): number;
  /** Followers are drawn with the ship's interpolated position, although they aren't its children. */
  addFollower(object: Object3D): void;
  removeFollower(object: Object3D): void;
  /** Number of perfect dodges since the page was opened. */
  perfectDodges(): number;
  /** Whether render interpolation is on. */
  smooth: boolean;
  /** Figures about the interpolation in the last frame. */
  debug(): ReturnType<typeof drawingDiagnostics>;
  /** Whether something is about to hit a position. */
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
