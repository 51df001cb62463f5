import { hear, type RoomPilot } from "./online-client";
import { showOnline } from "./online-status";

/** The weekly boss, as the room has left it. */
export interface WeeklyBoss {
  boss?: string;
  objectiveLabel?: string;
  /** In percent. */
  progress?: number;
  weakpointOpen?: boolean;
  bossHealth?: number;
  bossMaxHealth?: number;
}

export interface Expedition {
  difficulty?: string;
  route?: string;
  event?: string;
  /** The sector, counted from 1. */
  wave?: number;
  phase?: string;
  operation?: WeeklyBoss;
}

export const roomState = { players: [] as RoomPilot[], expedition: {} as Expedition };

hear("room-state", ({ players, expedition }: Partial<typeof roomState>) => {
  roomState.players = Array.isArray(players) ? players : [];
  roomState.expedition = expedition ?? {};
  showOnline();
});
