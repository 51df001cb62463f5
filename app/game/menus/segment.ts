/** One of a few, side by side: the choice that settings are made of. */
import { html, type TemplateResult } from "lit-html";
import type { Choice } from "../core/settings.data";

export function segment<T>(
  label: string,
  choices: readonly Choice<T>[],
  current: T,
  pick: (value: T) => void,
): TemplateResult {
  return html`<div class="dv-tabs dv-segment" role="radiogroup" aria-label=${label}>
    ${choices.map(
      ({ value, text }) => html`<button
        type="button"
        role="radio"
        aria-checked=${value === current}
        data-value=${String(value)}
        @click=${() => pick(value)}
      >
        ${text}
      </button>`,
    )}
  </div>`;
}
