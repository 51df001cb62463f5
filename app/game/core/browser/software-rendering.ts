let answer: boolean | undefined;

/** Whether the browser renders without a graphics card, which is many times slower. */
export function usesSoftwareRendering(): boolean {
  answer ??= /swiftshader|llvmpipe|softpipe|software|basic render/i.test(rendererName());
  return answer;
}

function rendererName(): string {
  const context = document.createElement("canvas").getContext("webgl2");
  if (!context) return "";
  const details = context.getExtension("WEBGL_debug_renderer_info");
  const name = context.getParameter(details ? details.UNMASKED_RENDERER_WEBGL : context.RENDERER);
  context.getExtension("WEBGL_lose_context")?.loseContext();
  return String(name);
}
