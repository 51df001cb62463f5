/**
 * Makes the game's icon: the carrier's glowing ring in dark space, with a small ship above it. The icons for home
 * screens fill the whole square and have a margin, because phones crop them to their own shape.
 */
import sharp from "sharp";
import type { WriteAsset } from "../make-assets.ts";

const icon = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 256 256">
  <defs>
    <radialGradient id="space" cx="50%" cy="42%" r="75%">
      <stop offset="0" stop-color="#0c2036"/>
      <stop offset="1" stop-color="#03060f"/>
    </radialGradient>
    <linearGradient id="ring" x1="0" y1="0" x2="1" y2="0">
      <stop offset="0" stop-color="#2a8fb8"/>
      <stop offset=".45" stop-color="#d8fbff"/>
      <stop offset="1" stop-color="#35d6ff"/>
    </linearGradient>
    <filter id="glow" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="7"/></filter>
  </defs>
  <rect width="256" height="256" rx="56" fill="url(#space)"/>
  <g fill="#bfefff">
    <circle cx="52" cy="62" r="2"/><circle cx="204" cy="48" r="1.6"/><circle cx="214" cy="112" r="1.2"/>
    <circle cx="38" cy="126" r="1.4"/><circle cx="88" cy="34" r="1.2"/><circle cx="176" cy="226" r="1.4"/>
  </g>
  <g fill="none" transform="rotate(-14 128 158)">
    <ellipse cx="128" cy="158" rx="92" ry="36" stroke="#35d6ff" stroke-width="12" opacity=".55" filter="url(#glow)"/>
    <ellipse cx="128" cy="158" rx="92" ry="36" stroke="url(#ring)" stroke-width="6"/>
    <ellipse cx="128" cy="158" rx="70" ry="25" stroke="#35d6ff" stroke-width="1.6" opacity=".6"/>
  </g>
  <g transform="rotate(12 128 78)">
    <path d="M128 42 L151 100 L128 88 L105 100 Z" fill="#35d6ff" opacity=".7" filter="url(#glow)"/>
    <path d="M128 42 L151 100 L128 88 L105 100 Z" fill="#eafcff"/>
    <path d="M128 42 L128 88 L105 100 Z" fill="#8fdcf2"/>
  </g>
</svg>
`;

/** The icon without rounded corners, and with a margin. */
const square = icon
  .replace('viewBox="0 0 256 256"', 'viewBox="-10 -10 276 276"')
  .replace('<rect width="256" height="256" rx="56"', '<rect x="-10" y="-10" width="276" height="276"');

export default async function makeIcon(writeAsset: WriteAsset): Promise<void> {
  await writeAsset("icon.svg", icon);
  for (const size of [192, 512]) {
    const picture = sharp(Buffer.from(square), { density: 300 }).resize(size, size);
    await writeAsset(`icons/icon-${size}.png`, await picture.png({ compressionLevel: 9, palette: true }).toBuffer());
  }
}
