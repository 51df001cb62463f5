/** Values on a grid that wraps round a sphere, read smoothly between its points. */
export interface RoundGrid {
  width: number;
  height: number;
  /** Values for each point. */
  channels: number;
  values: Float32Array;
}

export function roundGrid(width: number, height: number, channels = 1): RoundGrid {
  return { width, height, channels, values: new Float32Array(width * height * channels) };
}

/** One line round the grid at a height from 0 to 1, its first point repeated at its end. */
export function lineAt({ width, height, channels, values }: RoundGrid, v: number, line: Float32Array): Float32Array {
  const y = Math.min(height - 1, v * height);
  const upper = Math.floor(y);
  const share = y - upper;
  const a = upper * width * channels;
  const b = Math.min(height - 1, upper + 1) * width * channels;
  const round = width * channels;
  for (let i = 0; i < round; i++) {
    const above = values[a + i] as number;
    line[i] = above + ((values[b + i] as number) - above) * share;
  }
  for (let c = 0; c < channels; c++) line[round + c] = line[c] as number;
  return line;
}
