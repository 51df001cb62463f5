/*
 * Each row loads a music volume, an effects volume and a mute flag into the shared progress
 * record, runs one action and compares the three values read back. The rows set these fields
 * afresh, so their order does not matter.
 */
import { expect, test } from "vitest";
import { progress } from "../../core/state/progress";
import { flipMute, musicLevel, setMusicLevel, setSfxLevel, sfxLevel } from "./levels";

/**
 * The cast lets a string stand where the record's type allows only a number.
 */
const NOT_A_NUMBER = "loud" as unknown as number;

test.each([
  ["both sliders at 0 mute the game", [0.4, 0.6, false], () => [setMusicLevel(0), setSfxLevel(0)], [0, 0, true]],
  ["one slider at 0 does not mute", [0.4, 0.6, false], () => setMusicLevel(0), [0, 0.6, false]],
  ["muting keeps both volumes", [0.4, 0.6, false], flipMute, [0.4, 0.6, true]],
  ["unmuting brings them back", [0.4, 0.6, true], flipMute, [0.4, 0.6, false]],
  ["unmuting raises volumes of 0", [0, 0, true], flipMute, [0.75, 0.85, false]],
  ["a slider moved while muted unmutes", [0.4, 0.6, true], () => setSfxLevel(0.3), [0.4, 0.3, false]],
  ["an invalid volume becomes the default", [NOT_A_NUMBER, 7, false], () => {}, [0.75, 1, false]],
] as const)("%s", (_, [musicVolume, sfxVolume, muted], act, expected) => {
  Object.assign(progress, { volume: musicVolume, musicVolume, sfxVolume, muted });
  act();
  expect([musicLevel(), sfxLevel(), progress.muted]).toEqual(expected);
});
