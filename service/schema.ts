/**
 * The tables, as a list of migrations. Each database runs each migration once. Never change one that has been released:
 * add a new one at the end.
 */
import type { Query } from "./database.ts";

/** One statement each, which must work in SQLite and PostgreSQL. Times are ms since the epoch. */
const MIGRATIONS = [
  // Passwords, keys and tokens are stored as hashes. An account with a guest key is a guest.
  `create table accounts (
    id text primary key,
    username text not null,
    password text,
    guest_key text unique,
    y8 text unique,
    token text unique,
    token_at bigint not null,
    seen_at bigint not null,
    lease_session text,
    lease_token text,
    lease_ends_at bigint not null default 0
  )`,
  "create unique index accounts_username on accounts (lower(username))",
  "create index accounts_guests on accounts (seen_at) where guest_key is not null",
  `create table profiles (
    account text primary key references accounts (id) on delete cascade,
    revision bigint not null,
    profile text not null,
    uploads text not null
  )`,
  `create table newcomers (
    day text not null,
    platform text not null,
    step text not null,
    count bigint not null,
    primary key (day, platform, step)
  )`,
  // The service's own keys for signatures. They never leave the service.
  "create table keys (name text primary key, value text not null)",
  // The last week whose operation has paid its reward into the profile.
  "alter table profiles add column rewarded_week text",
  // Weeks are named by their Monday. `wave` is the sector, from 1. `completed` is 0 or 1.
  `create table weekly_results (
    week text not null,
    account text not null references accounts (id) on delete cascade,
    score bigint not null,
    wave bigint not null,
    completed bigint not null,
    primary key (week, account)
  )`,
  "create index weekly_results_score on weekly_results (week, score desc)",
  // `team` lists the pilots' account ids in alphabetical order.
  `create table team_scores (
    week text not null,
    mode text not null,
    team text not null,
    names text not null,
    score bigint not null,
    primary key (week, mode, team)
  )`,
  "create index team_scores_score on team_scores (week, mode, score desc)",
  // Profiles, with the columns that the leaderboards need (`ranking.ts`). These come before the long texts, so that the
  // database finds them without reading those.
  `create table ranked_profiles (
    account text primary key references accounts (id) on delete cascade,
    revision bigint not null,
    season_score bigint not null default 0,
    deepest_sector bigint not null default 1,
    week text not null default '',
    week_score bigint not null default 0,
    day text not null default '',
    day_score bigint not null default 0,
    endless_week text not null default '',
    endless_waves bigint not null default 0,
    endless_score bigint not null default 0,
    challenge_day text not null default '',
    challenge_score bigint not null default 0,
    classic_score bigint not null default 0,
    shown text not null default '',
    rewarded_week text,
    uploads text not null,
    profile text not null
  )`,
  `insert into ranked_profiles (account, revision, rewarded_week, uploads, profile)
    select account, revision, rewarded_week, uploads, profile from profiles`,
  "drop table profiles",
  "alter table ranked_profiles rename to profiles",
  "create index profiles_season on profiles (season_score)",
  "create index profiles_sector on profiles (deepest_sector, season_score)",
  "create index profiles_week on profiles (week, week_score)",
  "create index profiles_day on profiles (day, day_score)",
  "create index profiles_endless on profiles (endless_week, endless_waves, endless_score)",
  "create index profiles_challenge on profiles (challenge_day, challenge_score)",
  "create index profiles_classic on profiles (classic_score)",
  // For several processes that share a PostgreSQL: the processes, the accounts that are online there, and the rooms
  // that they host.
  `create table processes (
    id text primary key,
    address text not null,
    heard_at bigint not null,
    online text not null
  )`,
  `create table rooms (
    code text primary key,
    process text not null references processes (id) on delete cascade,
    kind text not null default '',
    players bigint not null default 0,
    listed text
  )`,
  // Pilots without a score aren't ranked.
  "update profiles set deepest_sector = 0 where season_score = 0",
  // Runs with the same result on the same day: their number, their total seconds, and the sum of their median frame
  // rates.
  `create table run_counts (
    day text not null,
    platform text not null,
    mode text not null,
    reason text not null,
    weapon text not null,
    sector bigint not null,
    runs bigint not null,
    seconds bigint not null,
    frames bigint not null,
    primary key (day, platform, mode, reason, weapon, sector)
  )`,
  // What pilot names look like (`names.ts`).
  `create index accounts_looks on accounts (lower(replace(replace(replace(replace(
    replace(replace(replace(username, 'I', 'l'), '1', 'l'), '0', 'O'), ' ', ''), '_', ''), '.', ''), '-', '')))`,
  // Attempts to guess a password (`attempts.ts`).
  "create table attempts (caller text primary key, count bigint not null, ends_at bigint not null)",
  // Without this, deleting an account would read all weekly results.
  "create index weekly_results_account on weekly_results (account)",
];

/** Runs the missing migrations. Call it in a transaction that makes other processes wait. */
export async function migrate(query: Query): Promise<void> {
  await query("create table if not exists steps (number bigint primary key)");
  const done = await query<{ number: number }>("select number from steps");
  for (const [index, migration] of MIGRATIONS.entries()) {
    if (done.some(({ number }) => number === index + 1)) continue;
    await query(migration);
    await query("insert into steps values ($1)", [index + 1]);
  }
}
