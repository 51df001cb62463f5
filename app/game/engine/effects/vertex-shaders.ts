/**
 * Without a graphics card, Chromium compiles a vertex shader again whenever earlier draws have left other data formats in
 * attributes that the shader doesn't use. In a fight that happens all the time, and costs up to 100 ms in one frame. Each
 * draw resets the attributes up to the last one that its shader uses. So the position, which nearly every shader uses,
 * gets the very last attribute.
 */
export function keepVertexShaders(gl: WebGLRenderingContext | WebGL2RenderingContext): void {
  const last = gl.getParameter(gl.MAX_VERTEX_ATTRIBS) - 1;
  const { linkProgram } = gl;
  gl.linkProgram = (program) => {
    gl.bindAttribLocation(program, last, "position");
    linkProgram.call(gl, program);
  };
}
