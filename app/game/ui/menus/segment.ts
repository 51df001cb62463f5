/** One of a few, side by side: the choice that settings are made of. */
import { html, nothing, type TemplateResult } from "lit-html";
import type { Choice } from "../../core/state/settings.data";

const wordFor = (value: unknown) => (typeof value === "boolean" ? (value ? "on" : "off") : String(value));

/** A button carries its value under the name of the `field`: `data-aim="auto"`. */
export function segment<T>(
  label: string,
  choices: readonly Choice<T>[],
  current: T,
  pick: (value: T) => void,
  field: "value" | "aim" | "vib" | "radio" = "value",
): TemplateResult {
  const wordIn = (name: typeof field, value: T) => (name === field ? wordFor(value) : nothing);
  return html`<div class="dv-tabs dv-segment" role="radiogroup" aria-label=${label}>
    ${choices.map(
      ({ value, text }) => html`<button
        type="button"
        role="radio"
        aria-checked=${value === current}
        data-value=${wordIn("value", value)}
        data-aim=${wordIn("aim", value)}
        data-vib=${wordIn("vib", value)}
        data-radio=${wordIn("radio", value)}
        @click=${() => pick(value)}
      >
        ${text}
      </button>`,
    )}
  </div>`;
}
