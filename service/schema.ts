/** The tables, as steps that lead to them. A database takes each once; what has been released is never changed, only added to. */
import type { Query } from "./database.ts";

/** One statement each, understood by SQLite and PostgreSQL alike. Times are ms since the epoch. */
const STEPS = [
  // All that proves who somebody is stands here as a hash. A guest is an account with a guest key.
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
  // What the service signs with. It never leaves it.
  "create table keys (name text primary key, value text not null)",
  // The week whose operation has paid its reward into the profile.
  "alter table profiles add column rewarded_week text",
  // Weeks are named by their Monday. Waves are sectors, counted from 1; a completed one is 1.
  `create table weekly_results (
    week text not null,
    account text not null references accounts (id) on delete cascade,
    score bigint not null,
    wave bigint not null,
    completed bigint not null,
    primary key (week, account)
  )`,
  "create index weekly_results_score on weekly_results (week, score desc)",
  // A team is named by its pilots' accounts, in alphabetical order.
  `create table team_scores (
    week text not null,
    mode text not null,
    team text not null,
    names text not null,
    score bigint not null,
    primary key (week, mode, team)
  )`,
  "create index team_scores_score on team_scores (week, mode, score desc)",
  // Profiles with what their pilots' places on the boards depend on (standings.ts). It stands before the long texts, where
  // it is found without reading them.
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
  // Where several processes share a PostgreSQL: who they are, which accounts are online there, and whose the rooms are.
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
  // Who has not flown for a score yet has no place.
  "update profiles set deepest_sector = 0 where season_score = 0",
  // Runs that ended in the same way on a day: how many, their seconds, and the sum of their median frames per second.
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
];

/** Takes the steps that are left. It runs in a transaction that keeps other processes waiting. */
export async function takeSteps(query: Query): Promise<void> {
  await query("create table if not exists steps (number bigint primary key)");
  const taken = await query<{ number: number }>("select number from steps");
  for (const [index, step] of STEPS.entries()) {
    if (taken.some(({ number }) => number === index + 1)) continue;
    await query(step);
    await query("insert into steps values ($1)", [index + 1]);
  }
}
