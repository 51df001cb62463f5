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
