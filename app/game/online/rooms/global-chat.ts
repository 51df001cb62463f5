/**
 * The chat of all pilots who have the game open. On the deck it stands whole on the online page; in flight it folds to its
 * button in the cockpit, and the last line stands where the radio speaks, while that is silent.
 */
import { html, nothing, render, type TemplateResult } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { guard } from "lit-html/directives/guard.js";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { plainText } from "../../core/values/plain-text";
import { addLine, type ChatLine, mergeLine } from "./chat-lines";
import { requestFleetSupport } from "./fleet-support";
import { fliesWithSquad, hear, inRoom, send } from "./online-client";
import { onlineStatus, setOnlineStatus } from "./online-status";

const LONGEST_LINE = 240;

let lines: readonly ChatLine[] = [];
let unread = 0;
/** In flight the pilot has opened it. */
let isUnfolded = false;

let box: HTMLElement | undefined;
let card: HTMLElement | undefined;
let preview: HTMLElement | undefined;

const list = () => document.getElementById("virizaGlobalChatMessages");
const input = () => document.getElementById("virizaGlobalChatInput") as HTMLInputElement | null;

function view(): TemplateResult {
  const hasSupport = fliesWithSquad() && inRoom();
  const { tone, message, news } = onlineStatus;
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
        <span id="virizaGlobalChatStatus">${news || (tone === "good" ? "Online" : message || "Offline")}</span>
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
          maxlength=${LONGEST_LINE}
          autocomplete="off"
          enterkeyhint="send"
          @keydown=${leaveField}
        />
        <button id="virizaGlobalChatSend" type="submit" class="dv-btn">Send</button>
      </form>
    </section>`;
}

const lineView = ({ name, text, pending }: ChatLine) => html`<li class=${classMap({ pending: Boolean(pending) })}>
  <b>${name || "Pilot"}</b> ${text}
</li>`;

function draw(): void {
  if (!box || !preview) return;
  box.classList.toggle("unfolded", isUnfolded);
  render(view(), box);
  const last = lines.at(-1);
  preview.hidden = !last || isUnfolded;
  render(last ? html`<b>${last.name || "Pilot"}:</b> ${last.text}` : nothing, preview);
}

function showLines(next: readonly ChatLine[]): void {
  lines = next;
  draw();
  list()?.scrollTo(0, Number.MAX_SAFE_INTEGER);
}

const isSeen = () => list()?.checkVisibility() ?? false;

function read(): void {
  const hadNews = unread > 0;
  unread = 0;
  draw();
  list()?.scrollTo(0, Number.MAX_SAFE_INTEGER);
  if (hadNews) ops.renderMenus();
}

function toggle(): void {
  isUnfolded = !isUnfolded;
  if (!isUnfolded) input()?.blur();
  if (isUnfolded) read();
  else draw();
}

/** Escape gives the keys back to the ship. */
function leaveField(event: KeyboardEvent): void {
  if (event.key === "Escape") input()?.blur();
}

function submit(event: Event): void {
  event.preventDefault();
  const field = input();
  const text = plainText(field?.value ?? "");
  if (!field || !text) return;
  if (!services.virizaOnlineCoopV48?.isOpen()) {
    setOnlineStatus("Connect to the online server before chatting.", "error");
    return;
  }
  const sentAt = Date.now();
  const id = `pending-${sentAt}-${Math.random().toString(36).slice(2, 8)}`;
  const playerId = services.virizaOnlineCoopV48.getPlayerId();
  send({ type: "chat", text });
  field.value = "";
  showLines(addLine(lines, { id, playerId, name: progress.playerName || "You", text, sentAt, pending: true }));
  if (!run.menuOpen) field.blur(); // the ship wants its keys
}

hear("global-chat-history", ({ messages }: { messages?: ChatLine[] }) => {
  const now = Date.now();
  const history = Array.isArray(messages) ? messages.slice(-50) : [];
  showLines(history.reduce((known, line) => mergeLine(known, line, now), lines));
});

hear("global-chat", ({ message }: { message: ChatLine }) => {
  if (!isSeen()) unread++;
  showLines(mergeLine(lines, message, Date.now()));
  if (unread > 0) ops.renderMenus();
});

on("onlineChanged", draw);

/** It stands where the pilot is. */
function follow(): void {
  if (!box) return;
  if (run.menuOpen) card?.append(box);
  else ops.placeInCockpit("chat", box);
  isUnfolded = false;
  if (run.menuOpen && isSeen()) read();
  else draw();
}

on("menuOpened", follow);
on("menuClosed", follow);
on("checkpointOpened", follow);
on("menuPageOpened", () => isSeen() && read());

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
  follow();
});
