/** The state of the pilot's room, as the service last sent it. */
import { emit } from "../../core/moments";
import type { RoomState } from "../../core/online-messages";
import { receive } from "./receive";

/** Stands in for the room's state while the pilot is in no room. */
export const NO_ROOM: RoomState = {
  type: "room-state",
  players: [],
  mode: "coop",
  countdownAt: 0,
  raceEndsAt: 0,
  awaitsShip: false,
  serverTime: 0,
  expedition: { difficulty: "standard", route: "safe", event: "", wave: 1, phase: "briefing" },
};

export let roomState = NO_ROOM;

receive("room-state", (state) => {
  roomState = state;
  emit("onlineChanged");
});
