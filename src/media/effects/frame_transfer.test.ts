import { expect, onTestFinished, test, vi } from 'vitest';
import { openFrameTransfer } from './frame_transfer.ts';

test('the picture with an effect is black while Safari mutes the camera', async () => {
  // Safari has no streams of frames in pages.
  vi.stubGlobal('MediaStreamTrackProcessor', undefined);
  onTestFinished(() => void vi.unstubAllGlobals());
  const [camera] = (await navigator.mediaDevices.getUserMedia({ video: true })).getTracks();
  onTestFinished(() => camera!.stop());
  const frames = openFrameTransfer(() => {});
  frames.setCamera(camera!);
  const { canvas } = frames.track as CanvasCaptureMediaStreamTrack;
  const paper = canvas.getContext('2d')!;
  const color = () => [...paper.getImageData(0, 0, 1, 1).data];

  const white = new VideoFrame(new Uint8Array(16).fill(255), {
    format: 'RGBA',
    codedWidth: 2,
    codedHeight: 2,
    timestamp: 0,
  });
  frames.received({ kind: 'picture', picture: white });
  expect(color()).toEqual([255, 255, 255, 255]);
  vi.spyOn(camera!, 'muted', 'get').mockReturnValue(true);
  frames.received({ kind: 'tick' });
  expect(color()).toEqual([0, 0, 0, 255]);
  frames.rest();
});
