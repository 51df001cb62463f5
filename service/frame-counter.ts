/**
 * Counts the frames in the raw data of a WebSocket before it is parsed. Tiny frames cost the service much more than
 * their bytes, and not all of them become messages: there are pings, pongs, and parts of messages.
 */
const MASK_BYTES = 4;

export class FrameCounter {
  /** Bytes until the next frame begins. */
  #rest = 0;
  /** The frame's first byte has been read, and its length comes next. */
  #hasBegun = false;
  /** Bytes that are still missing of a length that is written in more than one. */
  #lengthBytes = 0;
  #length = 0;

  get isBetweenFrames(): boolean {
    return this.#rest === 0 && !this.#hasBegun && this.#lengthBytes === 0;
  }

  /** Returns how many frames begin in the next piece of data. */
  count(data: Buffer): number {
    let frames = 0;
    let index = 0;
    while (index < data.length) {
      if (this.#rest > 0) {
        const skipped = Math.min(this.#rest, data.length - index);
        this.#rest -= skipped;
        index += skipped;
        continue;
      }
      const byte = data[index++] as number;
      if (this.#lengthBytes > 0) {
        this.#length = this.#length * 256 + byte;
        if (--this.#lengthBytes === 0) this.#rest = MASK_BYTES + this.#length;
      } else if (!this.#hasBegun) {
        this.#hasBegun = true;
        frames++;
      } else {
        this.#hasBegun = false;
        const length = byte & 0x7f;
        this.#length = 0;
        if (length < 126) this.#rest = MASK_BYTES + length;
        else this.#lengthBytes = length === 126 ? 2 : 8;
      }
    }
    return frames;
  }
}
