/** A whole text message. */
const TEXT = 0x81;

/**
 * Returns a message as the bytes of a WebSocket frame. They are the same for all pages, so a message to many pages is
 * only encoded once.
 */
export function textFrame(text: string | Buffer): Buffer {
  const length = Buffer.byteLength(text);
  const headerBytes = length < 126 ? 2 : length < 65_536 ? 4 : 10;
  const frame = Buffer.allocUnsafe(headerBytes + length);
  frame[0] = TEXT;
  if (headerBytes === 2) {
    frame[1] = length;
  } else if (headerBytes === 4) {
    frame[1] = 126;
    frame.writeUInt16BE(length, 2);
  } else {
    frame[1] = 127;
    frame.writeBigUInt64BE(BigInt(length), 2);
  }
  if (typeof text === "string") frame.write(text, headerBytes);
  else text.copy(frame, headerBytes);
  return frame;
}

/** Returns the text of a page's message, or `undefined` if the data isn't exactly one frame with up to 64 KB of text. */
export function readTextFrame(data: Buffer): string | undefined {
  if (data.length < 8 || data[0] !== TEXT) return undefined;
  const shortLength = (data[1] as number) - 0x80; // the highest bit says that a mask follows
  const length = shortLength === 126 ? data.readUInt16BE(2) : shortLength;
  const start = shortLength === 126 ? 8 : 6;
  if (shortLength > 126 || data.length !== start + length) return undefined;
  for (let i = start; i < data.length; i++) (data[i] as number) ^= data[start - 4 + ((i - start) & 3)] as number;
  return data.toString("utf8", start);
}
