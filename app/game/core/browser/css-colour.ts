/** Converts a 24-bit colour for CSS and canvases. */
export function cssColour(colour: number, alpha = 1): string {
  if (alpha === 1) return `#${colour.toString(16).padStart(6, "0")}`;
  return `rgb(${colour >> 16} ${(colour >> 8) & 255} ${colour & 255} / ${alpha})`;
}
