/** The Vireon's log on the campaign map: a chapter for every five sectors, as far as the pilot has come. */
import { html, type TemplateResult } from "lit-html";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { ACTS, actOf, CHAPTERS } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";

/** The chapter that the pilot has turned to, from 1; 0 is the newest one. */
let chosen = 0;

/** The next time it is opened, the newest chapter lies on top. */
export function closeVireonLog(): void {
  chosen = 0;
}

function turnTo(chapter: number): void {
  chosen = chapter;
  playUiSound("select");
  ops.renderMenus();
}

export function vireonLog(): TemplateResult {
  const best = Math.max(1, Number(progress.bestSector) || 1);
  const open = CHAPTERS.filter(({ from }) => from <= best).length;
  const current = chosen > 0 && chosen <= open ? chosen : open;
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
          ?disabled=${row.from > best}
          title=${row.from > best ? `Reach sector ${row.from}` : row.title}
          @click=${() => turnTo(index + 1)}
        >
          ${index + 1}
        </button>`,
      )}
    </div>
  </section>`;
}
