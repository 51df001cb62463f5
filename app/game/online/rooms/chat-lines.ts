/** The lines of the global chat. An own line shows at once, and is replaced when the service sends it back. */
import type { ChatLine } from "../../core/online-messages";

export interface ShownLine extends ChatLine {
  /** An own line that the service hasn't sent back yet. */
  pending?: boolean;
}

const MAX_LINES = 50;
/** A line that the service sends back later than this is shown as a new one. */
const ECHO_MS = 15_000;

export function addLine(lines: readonly ShownLine[], line: ShownLine): ShownLine[] {
  return [...lines, line].slice(-MAX_LINES);
}

/** Adds a line from the service, or puts it in the place of the one that it confirms. */
export function mergeLine(lines: readonly ShownLine[], line: ChatLine, now: number): readonly ShownLine[] {
  if (!line.id) return lines;
  const isEcho = ({ pending, text, sentAt }: ShownLine) => pending && text === line.text && now - sentAt < ECHO_MS;
  const known = lines.findIndex(({ id }) => id === line.id);
  const index = known < 0 ? lines.findIndex(isEcho) : known;
  return index < 0 ? addLine(lines, line) : lines.with(index, line);
}
