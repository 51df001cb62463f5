/**
 * Disables WebGL's draw calls. Call it in a page before the game starts: everything else runs as usual. Without a GPU,
 * drawing would take most of a test's time.
 */
export function skipDrawing(): void {
  const { prototype } = WebGL2RenderingContext;
  prototype.drawArrays = prototype.drawElements = () => {};
  prototype.drawArraysInstanced = prototype.drawElementsInstanced = () => {};
}
