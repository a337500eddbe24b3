import { afterEach, expect, test, vi } from 'vitest';
import { cameraThatSees } from '../../testing/code_camera.ts';
import { QrCamera } from './qr_scanner.ts';

afterEach(() => vi.restoreAllMocks());

test('reads a code without requests to other servers, and releases the camera', async () => {
  const stream = cameraThatSees('orvik-pay:v1:olá');
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream);
  const camera = new QrCamera();
  const seen = vi.fn();
  camera.onCodes = seen;
  await camera.start();
  await expect.poll(() => seen.mock.calls[0], { timeout: 20_000 }).toEqual([['orvik-pay:v1:olá']]);
  const files = performance.getEntriesByType('resource').map(({ name }) => new URL(name).origin);
  expect(new Set(files)).toEqual(new Set([location.origin]));
  camera.stop();
  expect(stream.getTracks().map((track) => track.readyState)).toEqual(['ended']);
});

test('a camera that opens after the page was left is closed at once', async () => {
  const stream = document.createElement('canvas').captureStream();
  let open = () => {};
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockReturnValue(
    new Promise((resolve) => {
      open = () => resolve(stream);
    }),
  );
  const camera = new QrCamera();
  const starting = camera.start();
  camera.stop();
  open();
  await starting;
  expect(stream.getTracks().map((track) => track.readyState)).toEqual(['ended']);
});

test.each([
  ['NotAllowedError', 'refused'],
  ['NotFoundError', 'broken'],
])('reports why the camera can not be used: %s', async (name, failure) => {
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new DOMException('', name));
  const camera = new QrCamera();
  await expect(camera.start()).rejects.toThrow();
  expect(camera.failure).toBe(failure);
});
