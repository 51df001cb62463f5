/** The scoreboard's address, and the validation of its rows. */

import { serviceRoot } from "../../core/browser/service-address";
import { exposeToConsole } from "../../core/console-names";
import { LEVELS } from "../../core/tables";
import { WAVES_PER_LEVEL } from "../../core/tables/constants";
import { clampedInt, isPlainRecord, type PlainRecord, plainText } from "./plain-values";

export interface ScoreboardPlayer {
  name: string;
  score: number;
  /** Counted from 1. */
  sector: number;
  wave: number;
  weapon: string;
  combo: number;
  pilotLevel: number;
  daily: string;
  status: "online" | "away" | "offline";
}

const MAX_ROWS = 1000;

/**
 * Rows may use either of two names for a field. An empty name falls back to username, but a score
 * of 0 is kept, because only null or undefined lead on to bestScore.
 */
function scoreboardPlayer(row: PlainRecord): ScoreboardPlayer {
  // The cut comes last, so it applies to the fallback too.
  const text = (value: unknown, fallback: string, length: number) => (plainText(value) || fallback).slice(0, length);
  return {
    name: text(row.name || row.username, "Unknown Pilot", 24),
    score: clampedInt(row.score ?? row.bestScore),
    sector: clampedInt(row.sector ?? row.bestSector, 1, 1, LEVELS.length),
    wave: clampedInt(row.wave ?? row.bestWave, 1, 1, WAVES_PER_LEVEL),
    weapon: text(row.weapon, "Pulse Blaster", 28),
    combo: clampedInt(row.combo),
    pilotLevel: clampedInt(row.pilotLevel, 1, 1),
    daily: text(row.daily, "", 28),
    status: row.status === "online" || row.status === "away" ? row.status : "offline",
  };
}

/** Validates the rows of a scoreboard response. */
export function normalizeScoreboardPlayers(list: unknown): ScoreboardPlayer[] {
  // Only a response that isn't a list is an error. Bad entries inside a list are dropped or
  // repaired.
  if (!Array.isArray(list)) throw new Error("Invalid scoreboard response.");
  // The limit applies before the filter, so invalid entries among the first 1000 leave fewer rows
  // and later ones don't move up. The order of the response is kept.
  return list.slice(0, MAX_ROWS).filter(isPlainRecord).map(scoreboardPlayer);
}

function getScoreboardEndpoint(): string {
  return `${serviceRoot()}/api/scoreboard`;
}

exposeToConsole({ getScoreboardEndpoint, normalizeScoreboardPlayers });
