/** Everything that a key can do. The order decides wherever one of them is looked for. */

interface ActionRow {
  id: string;
  label: string;
  description: string;
  /** The physical place of its key, by the code that the browser gives it. */
  defaultCode: string;
  /** The entry of the pressed keys that a movement holds down. */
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
    // Escape also ends full screen, and is always there besides this key.
    id: "pause",
    label: "Pause / Back",
    description: "Open the pause menu or close the top overlay.",
    defaultCode: "KeyP",
  },
] as const satisfies readonly ActionRow[];

export type ControlAction = (typeof actionDefinitions)[number]["id"];
export type MovementKey = NonNullable<ActionRow["movementKey"]>;

/** The row of an action; none for a name that is no action. */
export function actionRow(id: string): (ActionRow & { id: ControlAction }) | undefined {
  return actionDefinitions.find((row) => row.id === id);
}
