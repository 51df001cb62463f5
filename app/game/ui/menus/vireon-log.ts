/** The Vireon's log on the campaign map. Every five sectors a new chapter unlocks. */
import { html, type TemplateResult } from "lit-html";
import { ops } from "../../core/operations";
import { reachedSector } from "../../core/state/unlocks";
import { ACTS, actOf, CHAPTERS } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";

/** The first chapter is 1. 0 shows the newest one. */
let selected = 0;

/** Goes back to the newest chapter. */
export function resetVireonLog(): void {
  // Doesn't render by itself. The newest chapter appears with the next render.
  selected = 0;
}

/**
 * Stores the choice before the render, because `vireonLog` reads it from there.
 */
function select(chapter: number): void {
  selected = chapter;
  playUiSound("select");
  ops.renderMenus();
}

export function vireonLog(): TemplateResult {
  const reached = reachedSector();
  // The count doubles as the newest chapter's number, which needs CHAPTERS in ascending order.
  // With starts 1, 6 and 11, reaching sector 7 gives 2.
  const unlocked = CHAPTERS.filter(({ from }) => from <= reached).length;
  // A choice beyond the unlocked chapters falls back to the newest: with 2 unlocked, a stored 3
  // shows 2.
  const current = selected > 0 && selected <= unlocked ? selected : unlocked;
  // With no chapter unlocked, the index is -1 and the empty row is used. Its `from` of 1 still
  // gives `actOf` a sector.
  const { from, title, text } = CHAPTERS[current - 1] ?? { from: 1, title: "", text: "" };
  const act = ACTS[actOf(from)];
  return html`<section class="dv-vireonlog" aria-label="Vireon Log">
    <p class="dv-kicker">Vireon Log · ${act.label}: ${act.name} · Chapter ${current}</p>
    <h3>${title}</h3>
    <p>${text}</p>
    <div class="dv-log-chapters" role="group" aria-label="Chapters">
      ${CHAPTERS.map(
        (row, index) => html`<button
          type="button"
          data-chapter=${index + 1}
          aria-pressed=${index + 1 === current}
          ?disabled=${row.from > reached}
          title=${row.from > reached ? `Reach sector ${row.from}` : row.title}
          @click=${() => select(index + 1)}
        >
          ${index + 1}
        </button>`,
      )}
    </div>
  </section>`;
}
