import { expect, it } from "vitest";
import { cleanGameplay } from "./settings";

it.each([
  ["nothing", {}, {}],
  ["one value", { screenShake: 0.3 }, { screenShake: 0.3 }],
  ["no number", { screenShake: "loud", hudScale: Number.NaN }, { screenShake: 0, hudScale: 0.75 }],
  ["too much", { particleScale: 9, hudScale: 1.31 }, { particleScale: 1.5, hudScale: 1.3 }],
  ["odd switches", { damageNumbers: 0, bossTelegraphs: false, colorblindWarnings: 1 }, { bossTelegraphs: false }],
  ["foreign keys", { cheats: true }, {}],
])("a stored record with %s gives clean settings", (_, stored, changed) => {
  expect(cleanGameplay(stored)).toEqual({ ...cleanGameplay({}), ...changed });
});
