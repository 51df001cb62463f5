/** The lines of the chat: the service's word replaces what the page showed before it. */

export interface ChatLine {
  id: string;
  playerId?: string;
  name?: string;
  text: string;
  /** Milliseconds since the epoch. */
  sentAt: number;
  /** An own line that the service has not sent back yet. */
  pending?: boolean;
}

const MOST_LINES = 50;
/** An own line comes back within that time; later it counts as another one. */
const ECHO_MS = 15_000;

export function addLine(lines: readonly ChatLine[], line: ChatLine): ChatLine[] {
  return [...lines, line].slice(-MOST_LINES);
}

/** Takes a line from the service. */
export function mergeLine(lines: readonly ChatLine[], line: ChatLine, now: number): readonly ChatLine[] {
  if (!line?.id) return lines;
  const known = lines.findIndex(({ id }) => id === line.id);
  const isEcho = ({ pending, text, sentAt }: ChatLine) => pending && text === line.text && now - sentAt < ECHO_MS;
  const place = known < 0 ? lines.findIndex(isEcho) : known;
  return place < 0 ? addLine(lines, line) : lines.with(place, line);
}
