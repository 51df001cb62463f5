/** A row of buttons of which one is selected, for settings with few choices. */
import { html, nothing, type TemplateResult } from "lit-html";
import type { Choice } from "../../core/state/settings.data";

const textOf = (value: unknown) => (typeof value === "boolean" ? (value ? "on" : "off") : String(value));

/** `field` names the data attribute that holds a button's value, such as `data-aim="auto"`. */
export function segmentedControl<T>(
  label: string,
  choices: readonly Choice<T>[],
  current: T,
  pick: (value: T) => void,
  field: "value" | "aim" | "vib" | "radio" = "value",
): TemplateResult {
  const attribute = (name: typeof field, value: T) => (name === field ? textOf(value) : nothing);
  return html`<div class="dv-tabs dv-segment" role="radiogroup" aria-label=${label}>
    ${choices.map(
      ({ value, text }) => html`<button
        type="button"
        role="radio"
        aria-checked=${value === current}
        data-value=${attribute("value", value)}
        data-aim=${attribute("aim", value)}
        data-vib=${attribute("vib", value)}
        data-radio=${attribute("radio", value)}
        @click=${() => pick(value)}
      >
        ${text}
      </button>`,
    )}
  </div>`;
}
