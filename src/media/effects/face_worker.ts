// Finds the face in small pictures. A separate worker, so that the video never waits for it.

import { paintFace } from './drawn_face.ts';
import { type FaceFinder, openFaceFinder } from './face_finder.ts';
import { type HeadPose, headPose } from './head_pose.ts';

export interface FaceRequest {
  readonly picture: ImageBitmap;
  /** The size of the video frame, in whose pixels the pose is returned. */
  readonly width: number;
  readonly height: number;
}

/** `ready` comes first, then one response for each question. */
export type FaceResult = { kind: 'ready' } | { kind: 'failed'; reason: string } | { kind: 'found'; pose?: HeadPose };

const paper = new OffscreenCanvas(1, 1);
const context = paper.getContext('2d', { alpha: false, willReadFrequently: true })!;
let find: FaceFinder;

self.onmessage = async ({ data: { picture, width, height } }: MessageEvent<FaceRequest>) => {
  const size = { width: picture.width, height: picture.height };
  if (paper.width !== size.width || paper.height !== size.height) Object.assign(paper, size);
  context.drawImage(picture, 0, 0);
  picture.close();
  try {
    const face = await find(paper);
    post({ kind: 'found', pose: face && headPose(face, width, height) });
  } catch (error) {
    post({ kind: 'failed', reason: String(error) });
  }
};

function post(result: FaceResult): void {
  self.postMessage(result);
}

async function open(): Promise<void> {
  try {
    find = await openFaceFinder();
    // The first detections take seconds, so they run before the host waits for an effect.
    Object.assign(paper, { width: 320, height: 240 });
    paintFace(context, 160, 130, 70);
    for (let time = 0; time < 3; time++) await find(paper);
    post({ kind: 'ready' });
  } catch (error) {
    post({ kind: 'failed', reason: String(error) });
  }
}

void open();
