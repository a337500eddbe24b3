import { expect, test, vi } from 'vitest';
import { maxIntroductionVideoSize } from '../../../contract/request_limits.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { readMembership } from '../agency_membership.ts';
import { recordedFormat } from './presentation_camera.ts';
import { StreamerPresentation } from './streamer_presentation.ts';

const membership = { id: 'a/b', version: 3, message: null, whatsapp: null };
const path = '/agency/membership/:id/presentation';

function written(backend: FakeBackend) {
  const presentation = new StreamerPresentation(backend.api(), readMembership(membership));
  presentation.edit({ message: ' Canto à noite ', whatsapp: ' +55 11 98888 ' });
  presentation.choose(new File(['film'], 'film.mp4'));
  return presentation;
}

test("an introduction isn't sent twice if only its response was lost", async () => {
  for (const [arrived, sent] of [
    [true, 1],
    [false, 2],
  ] as const) {
    const backend = new FakeBackend();
    let standing: object = membership;
    backend.on('GET', '/agency/membership', () => ({ current: standing }));
    backend.on('POST', path, ({ body }) => {
      if (backend.sent('POST', path).length > 1) return {};
      if (arrived) standing = { ...membership, ...body, dataBase64: undefined, version: 4, hasVideo: true };
      throw backend.offline();
    });
    const presentation = written(backend);
    expect(await presentation.send()).toBe(false);
    expect(presentation.notice).toBeDefined();
    expect(await presentation.send()).toBe(true);
    expect(backend.sent('POST', path)).toHaveLength(sent);
    expect(backend.sent('POST', path)[0]).toMatchObject({
      params: { id: 'a/b' },
      body: { version: 3, message: 'Canto à noite', whatsapp: '+55 11 98888', dataBase64: btoa('film') },
    });
  }
});

test('a new video is sent even if an earlier one may have arrived; nothing is sent after leaving the agency', async () => {
  const backend = new FakeBackend();
  let current: object | null = membership;
  backend.on('GET', '/agency/membership', () => ({ current }));
  backend.on('POST', path, ({ body }) => {
    current = { ...membership, ...body, version: 4, hasVideo: true };
    if (backend.sent('POST', path).length === 1) throw backend.refuse(502);
    return {};
  });
  const presentation = written(backend);
  expect(await presentation.send()).toBe(false);
  presentation.choose(new File(['better'], 'better.mp4'));
  expect(await presentation.send()).toBe(true);
  expect(backend.sent('POST', path)[1]?.body).toMatchObject({ version: 4, dataBase64: btoa('better') });

  current = null;
  expect(await presentation.send()).toBe(false);
  expect(presentation.notice).toBe('Este vínculo já terminou.');
  expect(backend.sent('POST', path)).toHaveLength(2);
});

test("a video that is too large doesn't replace the previous one", () => {
  const presentation = written(new FakeBackend());
  const { video } = presentation;
  presentation.choose(Object.defineProperty(new File([], 'long.mp4'), 'size', { value: maxIntroductionVideoSize + 1 }));
  expect(presentation).toMatchObject({ video, notice: 'O vídeo deve ter até 12 MB.' });
});

test('names the format in which the browser records', () => {
  expect(recordedFormat()).toBe('MP4');
  vi.spyOn(MediaRecorder, 'isTypeSupported').mockImplementation((type) => type === 'video/webm');
  expect(recordedFormat()).toBe('WebM');
  vi.restoreAllMocks();
});
