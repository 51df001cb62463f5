/**
 * Runs in a page before the game: it then goes all its ways to a picture but the last, and no triangle is filled. Without
 * a graphics card that is most of a test's time.
 */
export function leaveUndrawn(): void {
  const { prototype } = WebGL2RenderingContext;
  prototype.drawArrays = prototype.drawElements = () => {};
  prototype.drawArraysInstanced = prototype.drawElementsInstanced = () => {};
}
