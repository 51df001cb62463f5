/** The main menu: renders its top bar, its navigation and its pages, and switches between the pages. */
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
import { MENU_PAGES, type MenuPageId } from "./menu-pages.data";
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

/** A section of a menu page: a template, or an element that its own code keeps up to date. */
type MenuCard = TemplateResult | HTMLElement;

/** A round button in the top bar. */
interface MenuTool {
  id: string;
  icon: IconName;
  label: string;
  /** The number on its badge, such as unread messages. No badge at 0. */
  news?: number;
  act(): void;
}

declare module "../../core/operations" {
  interface Operations {
    /**
     * The cards of a menu page, from top to bottom. Wrap this to add one. Pages without cards don't appear in the
     * navigation.
     */
    menuCards(page: MenuPageId): MenuCard[];
    /** Additions at the right of the top bar, or below the pages in the navigation. Wrap this to add one. */
    menuFrame(place: "top" | "navigation"): TemplateResult[];
    /** A note behind a page's name in the navigation. */
    menuPageNote(page: MenuPageId): string;
    /** The buttons of the top bar, from left to right. */
    menuTools(): MenuTool[];
    openMenuPage(page: MenuPageId): void;
    /** Redraws the menu if it is open. Keeps the focus, the scroll position and half-typed text. */
    renderMenus(): void;
  }
}

declare module "../../core/services" {
  interface Services {
    virizaMenuV2: { open(page: string): void; sync(): void };
  }
}

let current: MenuPageId = "play";

const PAGE_CARDS: Partial<Record<MenuPageId, () => MenuCard[]>> = {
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

define("menuCards", (id) => PAGE_CARDS[id]?.() ?? []);
define("menuFrame", () => []);
define("menuPageNote", () => "");

define("menuTools", () => [
  { id: "dvLogout", icon: "leave", label: "Log out", act: () => services.virizaOnlineProfile?.logout() },
]);

define("openMenuPage", (id) => {
  if (ops.menuCards(id).length === 0) return;
  current = id;
  ops.renderMenus();
  // On phones the navigation and the lists scroll horizontally.
  const selected = ".dv-nav-item[aria-current=true], .active .dv-list-item[aria-pressed=true]";
  for (const item of page.menu.querySelectorAll(selected)) item.scrollIntoView({ block: "nearest", inline: "center" });
  scrollToTop();
  emit("menuPageOpened", id);
});

// Rotating a phone changes the direction of the navigation, which then starts at its first page again.
on("layoutChanged", () => {
  page.menu.querySelector(".dv-nav-item[aria-current=true]")?.scrollIntoView({ block: "nearest", inline: "center" });
});

const scrollToTop = () => page.menu.querySelector(".dv-content")?.scrollTo(0, 0);

publish("virizaMenuV2", {
  open: (id) => {
    const row = MENU_PAGES.find((known) => known.id === id);
    if (row) ops.openMenuPage(row.id);
  },
  sync: () => ops.renderMenus(),
});

/** Changing the page can fire events such as blur, whose handlers call `renderMenus` again. */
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
  // The result of the last run and the launch button are at the top.
  if (current === "play") scrollToTop();
});

function menuView(): TemplateResult {
  const pages = MENU_PAGES.map((row) => ({ ...row, cards: ops.menuCards(row.id) }));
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
            @click=${() => openPage(row.id)}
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

function openPage(id: MenuPageId): void {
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

export function currentMenuPage(): MenuPageId {
  return current;
}
