import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { closeWithSession } from '../../session/close_with_session.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../../toolkit/navigator.tsx';
import { pickProfilePhoto } from './pick_profile_photo.tsx';

let root: Root;
afterEach(() => {
  root.unmount();
  document.body.replaceChildren();
});

/** Picks a photo with a red left half and a blue right half. */
async function pick(session: SessionController, file?: Blob) {
  const navigator = new PageNavigator({ generate: (name) => ({ name, render: () => 'the page' }) });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(<NavigatorView navigator={navigator} renderFailure={() => 'broken'} />);
  const canvas = new OffscreenCanvas(400, 200);
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#f00';
  context.fillRect(0, 0, 200, 200);
  context.fillStyle = '#00f';
  context.fillRect(200, 0, 200, 200);
  const photo = file ?? (await canvas.convertToBlob());
  closeWithSession(navigator, session);
  const caller = { navigator, route: navigator.top };
  return {
    navigator,
    picked: pickProfilePhoto(
      caller,
      () => true,
      async () => photo,
    ),
  };
}

test('crops the photo with the keyboard alone and returns a square PNG', async () => {
  const { picked } = await pick(new FakeBackend().session());
  await expect.element(page.getByRole('dialog', { name: 'Ajustar foto' })).toBeVisible();
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}{ArrowLeft}{ArrowLeft}{ArrowLeft}{Enter}');
  const { bytes, mimeType } = (await picked)!;
  const picture = await createImageBitmap(new Blob([bytes], { type: mimeType }));
  expect([picture.width, picture.height, mimeType]).toEqual([1024, 1024, 'image/png']);
  const context = new OffscreenCanvas(1024, 1024).getContext('2d')!;
  context.drawImage(picture, 0, 0);
  expect([...context.getImageData(5, 500, 1, 1).data]).toEqual([0, 0, 255, 255]);
});

test('closes with its session and returns nothing', async () => {
  const session = new FakeBackend().session();
  const { navigator, picked } = await pick(session);
  await expect.element(page.getByText('Ajustar foto')).toBeVisible();
  session.api.onSessionLost?.();
  expect(await picked).toBeUndefined();
  expect(navigator.routes).toHaveLength(1);
});

test("rejects a file that isn't a photo before opening the dialog", async () => {
  const { navigator, picked } = await pick(new FakeBackend().session(), new Blob(['GIF89a, more or less']));
  await expect(picked).rejects.toThrow('Escolha uma foto em JPG, PNG ou WebP.');
  expect(navigator.routes).toHaveLength(1);
});
