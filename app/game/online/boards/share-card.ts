/** Lets the pilot send a result to friends: as a picture by the device's own share sheet or as a file, or in words. */
import { html, render } from "lit-html";
import { showDialog } from "../../core/browser/dialogs";
import { publish } from "../../core/services";
import { formatScore } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { type CardKind, makeCard, type ShareCard, SITE_NAME } from "./card-picture";

declare module "../../core/services" {
  interface Services {
    virizaShare: {
      version: string;
      /** Shows a result with the ways to share it: the last run, or today's challenge. */
      open(kind?: CardKind): Promise<void>;
      makeCard(kind?: CardKind): Promise<ShareCard>;
    };
  }
}

const FILE = "drovanne-score.png";
const LINK = `https://${SITE_NAME}`;
/** A browser has begun to save a file after so many ms. */
const SAVING_MS = 4000;

let dialog: HTMLDialogElement | undefined;
/** The card that the dialog shows, and its picture as an address. */
let current: ShareCard;
let shown = "";

function shareText({ kind, day, score, sector }: ShareCard["data"]): string {
  const game = kind === "daily" ? `Kalvion daily challenge (${day})` : "Kalvion";
  return `${game}: ${formatScore(score)} points, sector ${sector}. Can you beat it? ${LINK}`;
}

function picture(): Promise<Blob> {
  return new Promise((resolve, reject) => {
    current.canvas.toBlob((blob) => (blob ? resolve(blob) : reject(new Error("The picture is empty."))), "image/png");
  });
}

async function share(): Promise<string> {
  const text = shareText(current.data);
  try {
    const files = [new File([await picture()], FILE, { type: "image/png" })];
    if (navigator.canShare?.({ files })) await navigator.share({ files, title: "Kalvion", text });
    else if ("share" in navigator) await navigator.share({ title: "Kalvion", text, url: LINK });
    else return download();
    return "Shared!";
  } catch (error) {
    if ((error as Error).name === "AbortError") return ""; // the pilot has thought better of it
    return "Sharing is not available here: use Download or Copy text.";
  }
}

async function download(): Promise<string> {
  try {
    const address = URL.createObjectURL(await picture());
    const link = document.createElement("a");
    Object.assign(link, { href: address, download: FILE });
    link.click();
    setTimeout(() => URL.revokeObjectURL(address), SAVING_MS);
    return "Image saved.";
  } catch {
    return "The image could not be saved here: use Copy text.";
  }
}

async function copyText(): Promise<string> {
  const text = shareText(current.data);
  try {
    await navigator.clipboard.writeText(text);
    return "Text copied: paste it anywhere.";
  } catch {
    return text; // to be copied by hand
  }
}

function draw(message = ""): void {
  if (!dialog) return;
  const act = (work: () => Promise<string>) => async () => draw(await work());
  const canShare = "share" in navigator;
  render(
    html`<div class="share-card" @click=${(event: Event) => event.stopPropagation()}>
      <h2 id="shTitle">Share your score</h2>
      <img src=${shown} alt="Score card" />
      <p role="status">${message}</p>
      <menu>
        <button type="button" class="dv-btn primary" ?hidden=${!canShare} @click=${act(share)}>Share</button>
        <button type="button" class="dv-btn" @click=${act(download)}>Download image</button>
        <button type="button" class="dv-btn" @click=${act(copyText)}>Copy text</button>
        <button type="button" class="dv-btn" @click=${() => dialog?.close()}>Close</button>
      </menu>
    </div>`,
    dialog,
  );
}

function build(): HTMLDialogElement {
  const element = document.createElement("dialog");
  element.id = "shModal";
  element.setAttribute("aria-labelledby", "shTitle");
  element.addEventListener("click", () => element.close()); // beside the card
  element.addEventListener("close", () => element.classList.remove("show"));
  return element;
}

async function open(kind: CardKind = "run"): Promise<void> {
  current = await makeCard(kind);
  shown = current.canvas.toDataURL("image/png");
  dialog ??= build();
  draw();
  dialog.classList.add("show");
  showDialog(dialog);
  playUiSound("select");
}

publish("virizaShare", { version: "1.3.1", open, makeCard });
