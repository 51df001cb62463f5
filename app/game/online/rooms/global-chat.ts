/**
 * The global chat of all pilots who have the game open. In the menu it is a card of the online page. In flight it is folded
 * into a button of the cockpit, and a new line is shown for a while in the place of the radio, unless that speaks.
 */
import { html, nothing, render, type TemplateResult } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { guard } from "lit-html/directives/guard.js";
import { on } from "../../core/moments";
import { define, ops, wrap } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { plainText } from "../../core/values/plain-text";
import { addLine, mergeLine, type ShownLine } from "./chat-lines";
import { requestFleetSupport } from "./fleet-support";
import { inRoom, isCampaignRun, send } from "./online-client";
import { onlineStatus, setOnlineStatus } from "./online-status";
import { receive } from "./receive";
import { roomState } from "./room-state";
import { isOpen } from "./socket";

const MAX_LENGTH = 240;
/** How long a new line stays over the fight. */
const NEWS_MS = 12_000;
const FADE_MS = 600;

declare module "../../core/operations" {
  interface Operations {
    /** Closes the chat if the pilot has opened it in flight. Otherwise returns false. */
    closeChat(): boolean;
  }
}

let lines: readonly ShownLine[] = [];
let unread = 0;
/** Whether the pilot has opened it in flight. */
let isUnfolded = false;
/** Whether the list is visible in the menu, and not scrolled out of sight. */
let isInView = false;
/** The last line that has arrived while the page was open. */
let news: ShownLine | undefined;
let newsFade: Animation | undefined;

let box: HTMLElement | undefined;
let card: HTMLElement | undefined;
let preview: HTMLElement | undefined;

const list = () => document.getElementById("virizaGlobalChatMessages");
const input = () => document.getElementById("virizaGlobalChatInput") as HTMLInputElement | null;

function view(): TemplateResult {
  const hasSupport = isCampaignRun() && inRoom();
  const { tone, message, lastSupport } = onlineStatus;
  return html`<div class="chat-buttons">
      <button
        id="virizaGlobalChatToggle"
        type="button"
        class="cockpit-button"
        aria-expanded=${isUnfolded}
        aria-controls="virizaGlobalChatMessages"
        @click=${toggle}
      >
        ${isUnfolded ? "Close" : unread > 0 ? `Chat ${Math.min(99, unread)}` : "Chat"}
      </button>
      <button
        id="virizaGlobalSupportButton"
        type="button"
        class="cockpit-button"
        title="Use your fleet role ability"
        ?hidden=${!hasSupport}
        @click=${requestFleetSupport}
      >
        Support
      </button>
    </div>
    <section class="chat-box">
      <header>
        <h3>Global Chat</h3>
        <span id="virizaGlobalChatStatus">${lastSupport || (tone === "good" ? "Online" : message || "Offline")}</span>
      </header>
      <ol id="virizaGlobalChatMessages" tabindex="0">
        ${guard([lines], () => (lines.length === 0 ? html`<li>No messages yet.</li>` : lines.map(lineView)))}
      </ol>
      <form @submit=${submit}>
        <input
          id="virizaGlobalChatInput"
          type="text"
          placeholder="Message..."
          aria-label="Message"
          maxlength=${MAX_LENGTH}
          autocomplete="off"
          enterkeyhint="send"
          @keydown=${leaveOnEscape}
        />
        <button id="virizaGlobalChatSend" type="submit" class="dv-btn">Send</button>
      </form>
    </section>`;
}

const lineView = ({ name, text, pending }: ShownLine) => html`<li class=${classMap({ pending: Boolean(pending) })}>
  <b>${name || "Pilot"}</b> ${text}
</li>`;

function draw(): void {
  if (!box || !preview) return;
  box.classList.toggle("unfolded", isUnfolded);
  render(view(), box);
  preview.hidden = !news || isUnfolded;
  render(news ? html`<b>${news.name || "Pilot"}:</b> ${news.text}` : nothing, preview);
}

function showNews(line: ShownLine): void {
  news = line;
  newsFade?.cancel();
  newsFade = preview?.animate({ opacity: 0 }, { delay: NEWS_MS, duration: FADE_MS, fill: "forwards" });
}

// While the radio speaks in its place, a new line waits.
on("hudUpdate", () => {
  if (!newsFade || newsFade.playState === "finished") return;
  if (isUnfolded || preview?.checkVisibility()) newsFade.play();
  else newsFade.pause();
});

function showLines(next: readonly ShownLine[]): void {
  lines = next;
  draw();
  list()?.scrollTo(0, Number.MAX_SAFE_INTEGER);
}

function markRead(): void {
  const hadUnread = unread > 0;
  unread = 0;
  draw();
  list()?.scrollTo(0, Number.MAX_SAFE_INTEGER);
  if (hadUnread) ops.renderMenus();
}

function toggle(): void {
  isUnfolded = !isUnfolded;
  if (isUnfolded) {
    markRead();
    input()?.focus({ preventScroll: true });
  } else {
    input()?.blur(); // so that keys steer the ship again
    draw();
  }
}

define("closeChat", () => {
  if (!isUnfolded) return false;
  toggle();
  return true;
});

/** In flight, the chat closes. In the menu, the focus moves on to the messages. */
function leaveOnEscape(event: KeyboardEvent): void {
  if (event.key === "Escape" && !ops.closeChat()) list()?.focus();
}

function submit(event: Event): void {
  event.preventDefault();
  const field = input();
  const text = plainText(field?.value ?? "");
  if (!field || !text) return;
  if (!isOpen()) {
    setOnlineStatus("Connect to the online server before chatting.", "error");
    return;
  }
  const sentAt = Date.now();
  const id = `pending-${sentAt}-${Math.random().toString(36).slice(2, 8)}`;
  send({ type: "chat", text });
  field.value = "";
  const line = { id, playerId: progress.accountId, name: progress.playerName || "You", text, sentAt, pending: true };
  showNews(line);
  showLines(addLine(lines, line));
  ops.closeChat(); // in flight, the new line is shown in the place of the radio
}

receive("global-chat-history", ({ messages }) => {
  const now = Date.now();
  showLines(messages.reduce((known, line) => mergeLine(known, line, now), lines));
});

receive("global-chat", ({ message }) => {
  const isSeen = run.menuOpen ? isInView : isUnfolded;
  if (!isSeen && message.playerId !== progress.accountId) {
    unread++;
    const isFromSquad = roomState.players.some(({ id }) => id === message.playerId);
    if (isFromSquad && run.menuOpen) ops.showMegaToast(`${message.name}: ${message.text}`);
  }
  showNews(message);
  showLines(mergeLine(lines, message, Date.now()));
  if (unread > 0) ops.renderMenus();
});

on("onlineChanged", draw);

/** Moves the chat to the menu or to the cockpit. */
function moveChat(): void {
  if (!box) return;
  if (run.menuOpen) card?.append(box);
  else ops.placeInCockpit("chat", box);
  isUnfolded = false;
  draw();
}

on("menuOpened", moveChat);
on("menuClosed", moveChat);
on("checkpointOpened", moveChat);

wrap("menuCards", "global-chat", (next) => (page) => (page === "online" && card ? [...next(page), card] : next(page)));

wrap("menuTools", "global-chat", (next) => () => [
  {
    id: "virizaOnlineChatButton",
    icon: "chat",
    label: "Global Chat",
    news: unread,
    act() {
      ops.openMenuPage("online");
      input()?.focus();
    },
  },
  ...next(),
]);

on("ready", () => {
  card = document.createElement("section");
  card.className = "online-chat";
  box = document.createElement("div");
  box.id = "virizaGlobalChatOverlay";
  box.role = "region";
  box.ariaLabel = "Global online chat";
  preview = document.createElement("p");
  preview.id = "virizaGlobalChatPreview";
  preview.ariaLive = "polite";
  ops.placeInCockpit("radio", preview);
  moveChat();
  const observer = new IntersectionObserver((entries) => {
    isInView = entries.at(-1)?.isIntersecting ?? false;
    if (isInView) markRead();
  });
  observer.observe(list() as HTMLElement);
});
