/** The section for a gun's specializations. At three weapon levels the pilot chooses one of two. */
import { html, type TemplateResult } from "lit-html";
import { choices, choose } from "../../combat/weapons/specializations";
import { type Choice, SPECS, TIERS } from "../../combat/weapons/specializations.data";
import { ops } from "../../core/operations";
import { getWeaponLevel } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { WeaponId } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";

/**
 * The order of the buttons in a row. These keys also index the pair of options in SPECS.
 */
const OPTIONS: readonly Choice[] = ["a", "b"];

/**
 * SPECS[id], TIERS and the result of choices() are parallel: the same index means the same row in
 * all three. A row opens when the weapon is owned and its level has reached TIERS[tier], so a
 * level equal to the threshold is enough.
 */
export function specializationsSection(id: WeaponId): TemplateResult {
  const isOwned = progress.ownedWeapons.includes(id);
  const level = getWeaponLevel(id);
  const chosen = choices(id);
  return html`<section class="dv-specs">
    <h3>Specializations</h3>
    ${SPECS[id].map((options, tier) => {
      const needed = TIERS[tier] as number;
      const isUnlocked = isOwned && level >= needed;
      return html`<div role="group" aria-label="Level ${needed}">
        <p class=${isUnlocked ? "lit" : ""}><small>Lv</small>${needed}</p>
        ${OPTIONS.map(
          (option) => html`<button
            type="button"
            data-spec="${tier}${option}"
            aria-pressed=${chosen[tier] === option}
            ?disabled=${!isUnlocked}
            @click=${() => select(id, tier, option)}
          >
            <b>${options[option].name}</b>${options[option].desc}
          </button>`,
        )}
      </div>`;
    })}
    <p class="dv-note">${hint(isOwned, level)}</p>
  </section>`;
}

/**
 * The checks go from the first obstacle to the last. The 10 in the text is written out, so it has
 * to be changed together with TIERS[0].
 */
function hint(isOwned: boolean, level: number): string {
  if (!isOwned) return "Buy this weapon to unlock its specializations.";
  if (level < TIERS[0]) return "Reach level 10 to unlock the first choice.";
  return "Pick one per row. You can change your choice at any time.";
}

/**
 * A choice that choose() turns down ends here, without a sound or a redraw.
 */
function select(id: string, tier: number, option: Choice): void {
  if (!choose(id, tier, option)) return;
  playUiSound("module");
  ops.renderMenus();
}
