/**
 * Prints one figure of the benchmark: `name value unit limit`. Figures that could not be measured are skipped. Some are
 * only for comparison and have no limit.
 */
export function report(name: string, value: number | undefined, unit: string, limit?: number, digits = 0): void {
  if (value === undefined || Number.isNaN(value)) return;
  const mark = limit !== undefined && value > limit ? "  OVER" : "";
  console.log(
    `${name.padEnd(28)} ${value.toFixed(digits).padStart(9)} ${unit.padEnd(5)} ${String(limit ?? "").padStart(5)}${mark}`.trimEnd(),
  );
}
