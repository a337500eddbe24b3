import graph from '@mediapipe/face_mesh/face_mesh.binarypb?url';
import script from '@mediapipe/face_mesh/face_mesh.js?url';
import model from '@mediapipe/face_mesh/face_mesh_solution_packed_assets.data?url';
import modelLoader from '@mediapipe/face_mesh/face_mesh_solution_packed_assets_loader.js?url';
import wasmLoader from '@mediapipe/face_mesh/face_mesh_solution_simd_wasm_bin.js?url';
import wasm from '@mediapipe/face_mesh/face_mesh_solution_simd_wasm_bin.wasm?url';
import type { FacePoint } from './head_pose.ts';

const files: Record<string, string> = {
  'face_mesh.binarypb': graph,
  'face_mesh_solution_packed_assets.data': model,
  'face_mesh_solution_packed_assets_loader.js': modelLoader,
  'face_mesh_solution_simd_wasm_bin.js': wasmLoader,
  'face_mesh_solution_simd_wasm_bin.wasm': wasm,
};

/**
 * The package never frees the memory of its results: 8 KB each time, 0.8 GB in an hour. The second line replaces the
 * first in its source.
 */
const leaking = 'B[L]=p.get(L);';
const freeing = 'B[L]=(found=>{const copy=found.slice();a.h._free(found.byteOffset);return copy})(p.get(L));';

interface FaceMesh {
  initialize(): Promise<void>;
  onResults(listener: (results: { multiFaceLandmarks?: FacePoint[][]; image?: ImageBitmap }) => void): void;
  send(input: { image: OffscreenCanvas }): Promise<void>;
  setOptions(options: { maxNumFaces: number; useCpuInference: boolean }): void;
}

/** Finds the face in a picture. */
export type FaceFinder = (picture: OffscreenCanvas) => Promise<FacePoint[] | undefined>;

/** Loads the face model (10 MB). Call it once, in a worker. */
export async function openFaceFinder(): Promise<FaceFinder> {
  const scope = self as unknown as { FaceMesh: new (options: { locateFile(name: string): string }) => FaceMesh };
  pretendToBeAPage();
  const source = await textOf(script);
  if (!source.includes(leaking)) throw new Error('Another version of the face model: its memory would grow');
  runScript(source.replace(leaking, freeing));
  const mesh = new scope.FaceMesh({ locateFile: (name) => files[name] ?? name });
  let face: FacePoint[] | undefined;
  mesh.onResults(({ multiFaceLandmarks, image }) => {
    face = multiFaceLandmarks?.[0];
    image?.close?.();
  });
  // On the CPU: the GPU is busy with the video and slower for such a small model. Don't set a minimum confidence,
  // because the model crashes then.
  mesh.setOptions({ maxNumFaces: 1, useCpuInference: true });
  await mesh.initialize();
  return async (picture) => {
    await mesh.send({ image: picture });
    return face;
  };
}

/** The package loads its parts with script elements, which workers don't have. */
function pretendToBeAPage(): void {
  const element = (name: string) => {
    if (name === 'canvas') return new OffscreenCanvas(1, 1);
    const script: Record<string, unknown> = {
      setAttribute: (key: string, value: string) => {
        script[key] = value;
      },
      addEventListener: (event: string, listener: () => void) => {
        script[`on${event}`] = listener;
      },
    };
    return script;
  };
  const appendChild = ({ src, onload, onerror }: { src: string; onload(): void; onerror(error: unknown): void }) => {
    textOf(src).then(runScript).then(onload, onerror);
  };
  Object.assign(self, { window: self, document: { createElement: element, body: { appendChild } } });
}

async function textOf(address: string): Promise<string> {
  const response = await fetch(address);
  if (!response.ok) throw new Error(`${address}: ${response.status}`);
  return response.text();
}

/** Runs a script of the package in the global scope, as a page would. These files are part of the app. */
function runScript(source: string): void {
  // biome-ignore lint/security/noGlobalEval: a module worker can't load a script in any other way
  const run = eval;
  run(source);
}
