/**
 * Draws the Leaderboard page: tabs, a podium for the best three, a list of the other pilots, and the own rank. A new
 * figure goes into `listRow`, `podiumPlace` or `pilotCard`.
 */
import { html, nothing, render, type TemplateResult } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { formatScore, HEROES, type HeroRow, toWeaponId, WEAPONS } from "../../core/tables";
import { titleLabel } from "../../progression/pilot/owned-rewards";
import { ownShipPicture } from "../../ui/menus/ship-picture";
import { account } from "../account/state";
import { ago, type BoardRow, countOf, gapToNext, mainValue, resetCountdown } from "./board";
import type { BoardState } from "./scoreboard";
import { TABS, type TabId, type TabRow, tabOf } from "./tabs.data";

/** What the page's buttons do. */
interface Actions {
  openTab(id: TabId): void;
  /** Opens or closes the card of the pilot with this rank. */
  toggleCard(rank: number): void;
  refresh(): void;
}

/**
 * A ship that isn't in the table is drawn as the first one, so the table must have at least one
 * row.
 */
const shipOf = (row: BoardRow) => HEROES.find(({ id }) => id === row.hero) ?? (HEROES[0] as HeroRow);
/**
 * An unknown id is shown as it is; an empty one gets the default name.
 */
const weaponName = (id: string) => WEAPONS.find((row) => row.id === id)?.name ?? (id || "Pulse Blaster");

function shipPicture(row: BoardRow): TemplateResult {
  const ship = shipOf(row);
  return html`<img class="lb-ship" src=${row.me ? ownShipPicture(ship) : ship.previewSprite} alt="" loading="lazy" />`;
}

function weaponPicture({ weapon }: BoardRow): TemplateResult {
  // The picture's file name uses the converted id, while the tooltip looks up the row's own value.
  const id = toWeaponId(weapon);
  return html`<img class="lb-gun" src="assets/weapons/turret-${id}.png" alt="" title=${weaponName(weapon)} loading="lazy" />`;
}

function nameOf(row: BoardRow): TemplateResult {
  // The text comes from the label, but the star and the style depend on the row's own value.
  // Without a label the whole element is left out.
  const title = titleLabel(row.title ?? "");
  const isSupporter = row.title === "supporter";
  return html`<b class="lb-name">
      ${row.status === "online" ? html`<i class="lb-dot" role="img" aria-label="Online"></i>` : nothing}<span>${row.name}</span>
    </b>
    ${title ? html`<em class=${classMap({ "lb-title": true, supporter: isSupporter })}>${isSupporter ? "★ " : ""}${title}</em>` : nothing}`;
}

/**
 * Draws everything from `state`, and lit-html then changes only what differs from the last call.
 * So a handler changes the state and has the page drawn again; it doesn't touch the elements. The
 * own rank appears as soon as the tab has a response, even if its list is empty.
 */
export function drawPage(root: HTMLElement, state: BoardState, actions: Actions): void {
  const tab = tabOf(state.period);
  const board = state.data[state.period];
  render(
    html`${header(state, actions)} ${tab.note ? html`<p class="lb-note">${tab.note}</p>` : nothing}
    ${board?.players.length ? pilotList(board.players, tab, state, actions) : html`<p class="lb-empty">${emptyText(state, tab)}</p>`}
    ${board ? ownRank(board.me, board.total, tab) : nothing}`,
    root,
  );
}

function header({ period, data, loading, legacy }: BoardState, actions: Actions): TemplateResult {
  // Before a tab's first response there is no entry. The empty object then leaves the three values
  // undefined, and their parts of the header are left out.
  const { onlinePlayers, resetsAt, at } = data[period] ?? {};
  // A missing or null count becomes NaN and is hidden. `Number(null)` alone would give 0 and claim
  // that nobody is online, whereas a real 0 is shown.
  const online = Number(onlinePlayers ?? Number.NaN);
  // During a load, "Updating…" takes the place of the last response's age. Empty texts are
  // removed, so they leave no empty elements.
  const state = [
    resetsAt ? resetCountdown(resetsAt) : "",
    loading ? "Updating…" : at ? `Updated ${ago(at)}` : "",
  ].filter(Boolean);
  // `aria-pressed` does more than mark the open tab: `scrollToTab` in `scoreboard.ts` finds the
  // button by it. With an older service, tabs without `isOld` are disabled.
  return html`<header class="lb-head">
    <h2>Leaderboard</h2>
    <p class="lb-state">
      ${Number.isFinite(online) ? html`<span><i class="lb-dot"></i>${countOf(online, "pilot")} online</span>` : nothing}
      ${state.map((text) => html`<span>${text}</span>`)}
    </p>
    <button type="button" class="dv-link" @click=${actions.refresh}>Refresh</button>
    <div class="dv-tabs lb-tabs" role="group" aria-label="Boards">
      ${TABS.map((tab: TabRow) => {
        const isMissing = legacy && !tab.isOld;
        return html`<button
          type="button"
          aria-pressed=${tab.id === period}
          ?disabled=${isMissing}
          title=${isMissing ? "Available after the server update" : nothing}
          @click=${() => actions.openTab(tab.id as TabId)}
        >
          ${tab.label}
        </button>`;
      })}
    </div>
  </header>`;
}

function emptyText({ error, data, period }: BoardState, tab: TabRow): string {
  // Used only when there are no pilots to list. After a failed reload, a list that is already
  // there therefore stays on the page.
  return error || (data[period] ? tab.empty : "Loading pilots…");
}

function pilotList(players: BoardRow[], tab: TabRow, { open }: BoardState, actions: Actions): TemplateResult {
  const [first, second, third] = players;
  // `open` is a rank, not an index. If that pilot has left the list since the last load, nothing
  // is found and no card is drawn.
  const opened = players.find(({ rank }) => rank === open);
  const card = opened && pilotCard(opened, tab);
  // Second, first, third: the winner stands in the middle. `place` is the position in this new
  // order, so place 1 is the first pilot. A card for ranks 1 to 3 goes below the podium, any other
  // into its own list item. When `open` is 0, `card` is undefined and nothing appears.
  return html`<div class="lb-podium">${[second, first, third].map((row, place) => podiumPlace(row, tab, open, actions, place))}</div>
    ${open <= 3 ? card : nothing}
    <ol class="lb-list" start="4">
      ${players
        .slice(3)
        .map((row) => html`<li>${listRow(row, tab, open, actions)} ${row.rank === open ? card : nothing}</li>`)}
    </ol>`;
}

function podiumPlace(
  row: BoardRow | undefined,
  tab: TabRow,
  open: number,
  actions: Actions,
  place: number,
): TemplateResult {
  // In the order of the podium, not of the ranks. The number on the medal comes from the row
  // instead.
  const medal = ["silver", "gold", "bronze"][place];
  // With a single pilot, places 0 and 2 become empty elements, so the podium still has three
  // children and the winner stays second among them.
  if (!row) return html`<span></span>`;
  return html`<button
    type="button"
    class="lb-place ${medal} ${row.me ? "me" : ""}"
    aria-expanded=${row.rank === open}
    @click=${() => actions.toggleCard(row.rank)}
  >
    <span class="lb-medal">${row.rank}</span>
    ${shipPicture(row)} ${nameOf(row)}
    <strong>${mainValue(row, tab)}</strong>
    <small>
      ${tab.unit === "sector" ? `${formatScore(row.bestScore)} pts` : `Sector ${row.sector} · ${weaponName(row.weapon)}`}
    </small>
  </button>`;
}

function listRow(row: BoardRow, tab: TabRow, open: number, actions: Actions): TemplateResult {
  const isChallenge = tab.id === "challenge";
  // The board ranked by wave doesn't use this text: it shows the points in that place.
  const progressText = isChallenge ? (row.cleared ? "Cleared" : "Not cleared") : `Wave ${row.wave}`;
  return html`<button
    type="button"
    class="lb-row ${row.me ? "me" : ""}"
    aria-expanded=${row.rank === open}
    @click=${() => actions.toggleCard(row.rank)}
  >
    <span class="lb-rank">${row.rank}</span>
    ${shipPicture(row)}
    <span class="lb-pilot">${nameOf(row)}<small>Pilot level ${row.pilotLevel || 1}${row.me ? " · you" : ""}</small></span>
    <span class="lb-run">
      Sector ${tab.unit === "sector" ? row.bestSector : row.sector}
      <small>${tab.unit === "wave" ? `${formatScore(row.score)} pts` : progressText}</small>
    </span>
    ${weaponPicture(row)}
    <strong>${tab.unit === "sector" ? formatScore(row.bestScore) : mainValue(row, tab)}</strong>
  </button>`;
}

function pilotCard(row: BoardRow, tab: TabRow): TemplateResult {
  // The first figure is the season's best on the board ranked by sector, and the board's own score
  // elsewhere. Tabs with `showsSeason` add the season's best as a last pair; for the others, the
  // empty list adds nothing. The ship is checked before `shipOf`, which would name the first ship
  // for an empty id.
  const figures = [
    [tab.scoreLabel, formatScore(tab.unit === "sector" ? row.bestScore : row.score)],
    ["Deepest sector", row.bestSector || row.sector],
    ["Best combo", `x${formatScore(row.combo)}`],
    ["Ship", row.hero ? shipOf(row).name : "—"],
    ["Weapon", weaponName(row.weapon)],
    ["Pilot level", row.pilotLevel || 1],
    ["Status", row.status === "online" ? "Online now" : `Seen ${ago(row.lastSeen)}`],
    ...(tab.showsSeason ? [["Season 1 best", formatScore(row.bestScore)]] : []),
  ];
  // `||` in the figures replaces 0 as well as a missing value: a deepest sector of 0 falls back to
  // the row's sector, and a pilot level of 0 is shown as 1.
  return html`<section class="lb-card" aria-label=${row.name}>
    ${shipPicture(row)}
    <div>
      <h3>${row.name}${row.me ? " (you)" : ""}</h3>
      <dl>${figures.map(([label, value]) => html`<div><dt>${label}</dt><dd>${value}</dd></div>`)}</dl>
    </div>
  </section>`;
}

/**
 * There are three cases. A pilot on the board sees the rank, with or without a token; a signed-in
 * pilot who isn't on it reads how to enter; anyone else sees nothing. The total is left out when
 * it is 0.
 */
function ownRank(me: BoardRow | undefined, total: number, tab: TabRow): TemplateResult | typeof nothing {
  if (!me && !account.token) return nothing;
  return html`<aside class="lb-own" aria-label="Your rank">
    <div>
      ${
        me
          ? html`<b class="lb-own-rank">#${me.rank}</b>
              <p>Your rank${total > 0 ? ` of ${formatScore(total)}` : ""}<small>${gapToNext(me, tab)}</small></p>
              <strong>${mainValue(me, tab)}</strong>`
          : html`<p>You are not on this board yet<small>${tab.enter}</small></p>`
      }
    </div>
  </aside>`;
}
