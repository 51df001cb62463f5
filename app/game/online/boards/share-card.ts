/** The "Share your score" dialog: shares a result as a picture or as text, or saves the picture. */
import { html, render } from "lit-html";
import { showDialog } from "../../core/browser/dialogs";
import { publicAddress } from "../../core/browser/service-address";
import { publish } from "../../core/services";
import { formatScore } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { writeToClipboard } from "../../ui/menus/copy-text";
import { type CardKind, makeCard, type ShareCard } from "./card-picture";

declare module "../../core/services" {
  interface Services {
    virizaShare: {
      version: string;
      /** Opens the dialog for the last run or for today's challenge. */
      open(kind?: CardKind): Promise<void>;
      makeCard(kind?: CardKind): Promise<ShareCard>;
    };
  }
}

const FILE_NAME = "drovanne-score.png";
/** The picture's address is released after this time, when the browser has saved the file. */
const SAVE_MS = 4000;

/**
 * Made when the dialog first opens, then reused with a new card each time.
 */
let dialog: HTMLDialogElement | undefined;
/** The card in the dialog, and its picture as a data URL. */
let current: ShareCard;
let pictureUrl = "";

/**
 * `trim` removes the space that would be left at the end without a public address.
 */
function shareText({ kind, day, score, sector }: ShareCard["data"]): string {
  const game = kind === "daily" ? `Kalvion daily challenge (${day})` : "Kalvion";
  return `${game}: ${formatScore(score)} points, sector ${sector}. Can you beat it? ${publicAddress()}`.trim();
}

function createPicture(): Promise<Blob> {
  // `toBlob` reports failure by passing null. It becomes a rejection here, so `share` and
  // `download` can handle it in their `catch`.
  return new Promise((resolve, reject) => {
    current.canvas.toBlob((blob) => (blob ? resolve(blob) : reject(new Error("The picture is empty."))), "image/png");
  });
}

async function share(): Promise<string> {
  const text = shareText(current.data);
  try {
    const files = [new File([await createPicture()], FILE_NAME, { type: "image/png" })];
    // Tries three ways in order: the picture with text, the text with the address, and saving the
    // picture. `canShare` is asked about the actual file, because a browser may share text but not
    // files.
    if (navigator.canShare?.({ files })) await navigator.share({ files, title: "Kalvion", text });
    else if ("share" in navigator) await navigator.share({ title: "Kalvion", text, url: publicAddress() || undefined });
    else return download();
    return "Shared!";
  } catch (error) {
    // The empty text clears the status line, so cancelling isn't reported as a failure.
    if ((error as Error).name === "AbortError") return ""; // the player has cancelled
    return "Sharing is not available here: use Download or Copy text.";
  }
}

async function download(): Promise<string> {
  try {
    const address = URL.createObjectURL(await createPicture());
    // The link is never added to the page; its `click()` is enough to start the download.
    const link = document.createElement("a");
    Object.assign(link, { href: address, download: FILE_NAME });
    link.click();
    setTimeout(() => URL.revokeObjectURL(address), SAVE_MS);
    return "Image saved.";
  } catch {
    return "The image could not be saved here: use Copy text.";
  }
}

async function copyText(): Promise<string> {
  const text = shareText(current.data);
  // If the browser refuses, the player can copy the text by hand.
  return (await writeToClipboard(text)) ? "Text copied: paste it anywhere." : text;
}

function draw(message = ""): void {
  if (!dialog) return;
  // Turns an action into a click handler: it waits for the action, then draws the dialog again
  // with the returned text as its status. `share` and `download` therefore return a message when
  // they fail instead of throwing.
  const run = (action: () => Promise<string>) => async () => draw(await action());
  const canShare = "share" in navigator;
  // Clicks inside the card stop here. Otherwise they would reach the dialog's own listener, which
  // closes it.
  render(
    html`<div class="share-card" @click=${(event: Event) => event.stopPropagation()}>
      <h2 id="shTitle">Share your score</h2>
      <img src=${pictureUrl} alt="Score card" />
      <p role="status">${message}</p>
      <menu>
        <button type="button" class="dv-btn primary" ?hidden=${!canShare} @click=${run(share)}>Share</button>
        <button type="button" class="dv-btn" @click=${run(download)}>Download image</button>
        <button type="button" class="dv-btn" @click=${run(copyText)}>Copy text</button>
        <button type="button" class="dv-btn" @click=${() => dialog?.close()}>Close</button>
      </menu>
    </div>`,
    dialog,
  );
}

function createDialog(): HTMLDialogElement {
  const element = document.createElement("dialog");
  element.id = "shModal";
  element.setAttribute("aria-labelledby", "shTitle");
  element.addEventListener("click", () => element.close()); // a click beside the card
  // Every way of closing ends in this event, be it the button or a click beside the card, so the
  // class is removed in one place.
  element.addEventListener("close", () => element.classList.remove("show"));
  return element;
}

async function open(kind: CardKind = "run"): Promise<void> {
  // `draw` and the buttons read `current` and `pictureUrl`, so both are set before the dialog
  // appears. If the card can't be made, the function rejects here and the previous card stays in
  // place.
  current = await makeCard(kind);
  pictureUrl = current.canvas.toDataURL("image/png");
  dialog ??= createDialog();
  // Called without a message, which also clears the status left from the last time.
  draw();
  dialog.classList.add("show");
  showDialog(dialog);
  playUiSound("select");
}

publish("virizaShare", { version: "1.3.1", open, makeCard });
