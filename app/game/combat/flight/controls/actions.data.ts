/** All actions that a key can be bound to. Lookups take the first match in this order. */

interface ActionRow {
  id: string;
  label: string;
  description: string;
  /** Physical key position, as in `KeyboardEvent.code`. */
  defaultCode: string;
  /** For movement: the entry in `run.keys` that it sets. */
  movementKey?: "w" | "a" | "s" | "d";
}

export const actionDefinitions = [
  {
    id: "moveForward",
    label: "Move Forward",
    description: "Thrust toward the top of the combat deck.",
    defaultCode: "KeyW",
    movementKey: "w",
  },
  {
    id: "moveLeft",
    label: "Move Left",
    description: "Strafe left across the combat deck.",
    defaultCode: "KeyA",
    movementKey: "a",
  },
  {
    id: "moveBackward",
    label: "Move Backward",
    description: "Thrust toward the bottom of the combat deck.",
    defaultCode: "KeyS",
    movementKey: "s",
  },
  {
    id: "moveRight",
    label: "Move Right",
    description: "Strafe right across the combat deck.",
    defaultCode: "KeyD",
    movementKey: "d",
  },
  {
    id: "dash",
    label: "Emergency Dash",
    description: "Spend the ready dash charge once per press.",
    defaultCode: "Space",
  },
  {
    id: "ability",
    label: "Ship Ability",
    description: "Activate the selected ship ability once per press.",
    defaultCode: "Digit1",
  },
  {
    id: "cycleTarget",
    label: "Cycle Target",
    description: "Lock the next active combat target.",
    defaultCode: "KeyE",
  },
  {
    id: "clearTarget",
    label: "Clear Target",
    description: "Release manual lock and briefly hold automatic aim.",
    defaultCode: "KeyQ",
  },
  {
    // Escape always works, too, but it also leaves full screen.
    id: "pause",
    label: "Pause / Back",
    description: "Open the pause menu or close the top overlay.",
    defaultCode: "KeyP",
  },
] as const satisfies readonly ActionRow[];

export type ControlAction = (typeof actionDefinitions)[number]["id"];
export type MovementKey = NonNullable<ActionRow["movementKey"]>;

/** The row of an action, if there is one with this id. */
export function actionRow(id: string): (ActionRow & { id: ControlAction }) | undefined {
  return actionDefinitions.find((row) => row.id === id);
}
