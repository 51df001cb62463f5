/** A fixed piece of work for comparison: it takes longer when the machine is slower, or busy with other programs. */
import { fileURLToPath } from "node:url";
import { build, type Rolldown } from "vite";

/** Returns a script that adds `drawReference()` to a page: three.js updates and draws 300 different objects. */
export async function referenceScript(): Promise<string> {
  const lib = { entry: fileURLToPath(import.meta.resolve("three")), formats: ["iife" as const], name: "three" };
  const result = await build({ configFile: false, logLevel: "error", build: { write: false, lib } });
  const [{ output }] = result as [Rolldown.RolldownOutput];
  return `{
    ${output[0].code}
    const renderer = new three.WebGLRenderer({ canvas: new OffscreenCanvas(8, 8) });
    const scene = new three.Scene();
    const camera = new three.PerspectiveCamera(60, 1, 0.1, 100);
    camera.position.z = 30;
    scene.add(new three.DirectionalLight());
    for (let i = 0; i < 300; i++) {
      const mesh = new three.Mesh(new three.BoxGeometry(), new three.MeshLambertMaterial({ color: i * 50_000 }));
      mesh.position.set((i % 20) - 10, Math.floor(i / 20) - 7, 0);
      scene.add(mesh);
    }
    drawReference = () => {
      for (const mesh of scene.children) mesh.rotation.y += 0.1;
      renderer.render(scene, camera);
    };
  }`;
}
