/** The table of missions. `intro` tells the player what to do; Hold the Line has a text with a number of its own. */
export const MISSIONS = {
  escort: {
    title: "Cargo Escort",
    color: "#ffd166",
    intro: "Escort the cargo drone across the deck. Virizas landing near it damage it.",
  },
  hold: { title: "Hold the Line", color: "#5ad1ff", intro: "" },
  rammers: { title: "Rammer Hunt", color: "#ff5a5a", intro: "Destroy 4 Rammers before they charge." },
  untouched: {
    title: "Untouchable",
    color: "#7dff9a",
    intro: "Finish the wave without losing hull. Armour hits are fine.",
  },
} as const;

export type MissionId = keyof typeof MISSIONS;
