/** The command deck: its pages, which one is open, and how it is drawn. */
import { html, nothing, render, type TemplateResult } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { page } from "../../core/browser/page-elements";
import { emit, on } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { publish, services } from "../../core/services";
import { getPilotLevel } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { formatScore } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { dailyCard, endlessCard } from "../../progression/modes/mode-cards";
import { startGameFromMenu } from "../../progression/run/start-run";
import { achievementsCard } from "./achievements-card";
import { advancedCard } from "./advanced-settings";
import { campaignCard } from "./campaign-page";
import { coloursCard } from "./colours-page";
import { comfortCard } from "./comfort-card";
import { controlsCard, shootingCard } from "./controls-card";
import { expeditionCard } from "./expedition-cards";
import { hangarCard } from "./hangar-page";
import { type IconName, icon } from "./icons";
import { DECK_PAGES, type MenuPageId } from "./menu-pages.data";
import { missionsCard } from "./missions-page";
import { nextGoalsCard } from "./next-goals";
import { pilotCard, routesCard } from "./pilot-page";
import { playCard, playExtras } from "./play-page";
import { isMenuShown } from "./screens";
import { gameplayCard, graphicsCard, radioCard, settingsHead } from "./settings-page";
import { shopCard } from "./shop-page";
import { talentTree } from "./talent-tree";
import { weaponsCard } from "./weapons-page";
import { weeklyMissionsCard } from "./weekly-missions-card";

/** What a room puts on a page: a template, or an element that it keeps itself. */
export type MenuCard = TemplateResult | HTMLElement;

/** A round button of the top bar. */
export interface MenuTool {
  id: string;
  icon: IconName;
  label: string;
  /** What is new there; nothing at 0. */
  news?: number;
  act(): void;
}

declare module "../../core/operations" {
  interface Operations {
    /** What a page of the command deck shows, from top to bottom. Rooms add their cards; an empty page isn't offered. */
    menuCards(page: MenuPageId): MenuCard[];
    /** What rooms add to the deck's frame: first at the right of its top bar, or below the navigation's pages. */
    menuFrame(place: "top" | "navigation"): TemplateResult[];
    /** What stands behind a page's name in the navigation. */
    menuPageNote(page: MenuPageId): string;
    /** The buttons of the top bar, from left to right. */
    menuTools(): MenuTool[];
    /** Turns the command deck to a page. */
    openMenuPage(page: MenuPageId): void;
    /** Draws the command deck anew while it is open. Focus, scroll and what is being typed stay. */
    renderMenus(): void;
  }
}

declare module "../../core/services" {
  interface Services {
    virizaMenuV2: { open(page: string): void; sync(): void };
  }
}

let current: MenuPageId = "play";

const ownCards: Partial<Record<MenuPageId, () => MenuCard[]>> = {
  play: () => [
    playCard(),
    playExtras(nextGoalsCard(), weeklyMissionsCard(), dailyCard(), endlessCard(), expeditionCard()),
  ],
  campaign: () => [campaignCard()],
  hangar: () => [hangarCard()],
  arsenal: () => [weaponsCard()],
  colors: () => [coloursCard()],
  missions: () => [missionsCard()],
  shop: () => [shopCard()],
  pilot: () => [pilotCard(), talentTree(), achievementsCard(), routesCard()],
  settings: () => [
    settingsHead(),
    graphicsCard(),
    shootingCard(),
    radioCard(),
    comfortCard(),
    gameplayCard(),
    controlsCard(),
    advancedCard(),
  ],
};

define("menuCards", (id) => ownCards[id]?.() ?? []);
define("menuFrame", () => []);

define("menuPageNote", () => "");

define("menuTools", () => [
  { id: "dvLogout", icon: "leave", label: "Log out", act: () => services.virizaOnlineProfile?.logout() },
]);

define("openMenuPage", (id) => {
  if (ops.menuCards(id).length === 0) return;
  current = id;
  ops.renderMenus();
  // On a phone the navigation and a page's list are rows that may be longer than the screen.
  const picked = ".dv-nav-item[aria-current=true], .active .dv-list-item[aria-pressed=true]";
  for (const item of page.menu.querySelectorAll(picked)) item.scrollIntoView({ block: "nearest", inline: "center" });
  showTop();
  emit("menuPageOpened", id);
});

const showTop = () => page.menu.querySelector(".dv-content")?.scrollTo(0, 0);

publish("virizaMenuV2", {
  open: (id) => {
    const row = DECK_PAGES.find((known) => known.id === id);
    if (row) ops.openMenuPage(row.id);
  },
  sync: () => ops.renderMenus(),
});

let isDrawing = false;

define("renderMenus", () => {
  drawMenus();
  emit("menusDrawn");
});

function drawMenus(): void {
  if (isDrawing || !isMenuShown()) return;
  isDrawing = true;
  try {
    render(menuView(), page.menu);
  } catch (error) {
    console.warn("renderMenus recovered by v37:", error);
  } finally {
    isDrawing = false;
  }
}

on("menuOpened", () => {
  ops.renderMenus();
  // How a run ended and the way into the next one, or back, stand first, wherever the pilot had scrolled to.
  if (current === "play") showTop();
});

function menuView(): TemplateResult {
  const pages = DECK_PAGES.map((row) => ({ ...row, cards: ops.menuCards(row.id) }));
  return html`${topBar()} ${run.gameRunning && current !== "play" ? resumeButton() : nothing}
    <nav class="dv-nav" aria-label="Command deck">
      ${pages
        .filter((row) => row.cards.length > 0)
        .map(
          (row) => html`<button
            type="button"
            class="dv-nav-item"
            data-page=${row.id}
            aria-current=${row.id === current}
            @click=${() => turnTo(row.id)}
          >
            ${icon(row.icon)}<span>${row.label} <small>${ops.menuPageNote(row.id)}</small></span>
          </button>`,
        )}
      ${globalThis.virizaShell ? quitButton() : nothing} ${ops.menuFrame("navigation")}
    </nav>
    <div class="dv-content">
      ${pages.map(
        (row) => html`<article
          class=${classMap({ "dv-page": true, "dv-play": row.id === "play", active: row.id === current })}
          data-page=${row.id}
          aria-label=${row.label}
        >
          ${row.cards}
        </article>`,
      )}
    </div>`;
}

function turnTo(id: MenuPageId): void {
  playUiSound("open");
  ops.openMenuPage(id);
}

function resumeButton(): TemplateResult {
  return html`<button type="button" class="dv-btn primary dv-resume" @click=${() => startGameFromMenu()}>
    Back to the run
  </button>`;
}

function quitButton(): TemplateResult {
  return html`<button id="quitButton" type="button" class="dv-nav-item dv-nav-quit" @click=${() => ops.quitGame()}>
    ${icon("power")}<span>Quit game</span>
  </button>`;
}

function topBar(): TemplateResult {
  return html`<header class="dv-topbar">
    <p class="dv-logo">Kalvion <small>Carrier Defense</small></p>
    <div class="dv-topbar-right">
      ${ops.menuFrame("top")}
      <p class="dv-chip coins" title="Coins">${icon("coin")}<b id="dvCoins">${formatScore(Math.floor(progress.coins))}</b></p>
      <p class="dv-chip" title="Pilot">
        <b id="dvPilotName">${progress.playerName || "Pilot"}</b>
        <span id="dvPilotLevel">Level ${getPilotLevel()}</span>
      </p>
      ${ops.menuTools().map(toolButton)}
    </div>
  </header>`;
}

function toolButton({ id, icon: name, label, news = 0, act }: MenuTool): TemplateResult {
  return html`<button id=${id} type="button" class="dv-round" title=${label} aria-label=${label} @click=${act}>
    ${icon(name)}${news > 0 ? html`<b>${Math.min(99, news)}</b>` : nothing}
  </button>`;
}

/** The page that is open. */
export function currentMenuPage(): MenuPageId {
  return current;
}
