/** A grid of values mapped to a sphere like an equirectangular texture. */
export interface SphereGrid {
  width: number;
  height: number;
  /** Values per point. */
  channels: number;
  values: Float32Array;
}

export function createSphereGrid(width: number, height: number, channels = 1): SphereGrid {
  return { width, height, channels, values: new Float32Array(width * height * channels) };
}

/**
 * Reads one row at height `v` (0 to 1), interpolated between two rows of the grid. The first point is repeated at the
 * end, so that callers can interpolate across the seam.
 */
export function sampleRow({ width, height, channels, values }: SphereGrid, v: number, row: Float32Array): Float32Array {
  const y = Math.min(height - 1, v * height);
  const upper = Math.floor(y);
  const fraction = y - upper;
  const a = upper * width * channels;
  const b = Math.min(height - 1, upper + 1) * width * channels;
  const length = width * channels;
  for (let i = 0; i < length; i++) {
    const above = values[a + i] as number;
    row[i] = above + ((values[b + i] as number) - above) * fraction;
  }
  for (let c = 0; c < channels; c++) row[length + c] = row[c] as number;
  return row;
}
