/** The colours of dangerous and safe areas. Colourblind players get orange and blue instead of red and green. */
import { isColorblind } from "../../../core/state/settings";

const PAL = {
  std: { zone: 0xff1a1a, fill: 0xd01010, wedge: 0xe01515, line: 0xff1a1a, ring: 0xff2a10, gap: 0x22ff77 },
  cb: { zone: 0xff8a00, fill: 0xcc5a00, wedge: 0xff8a00, line: 0xffa31a, ring: 0xff8a00, gap: 0x2f8cff },
} as const;

type DangerColor = keyof (typeof PAL)["std"];

export const dangerColor = (key: DangerColor): number => PAL[isColorblind() ? "cb" : "std"][key];
