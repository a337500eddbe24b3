import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AppScope, type AppScopes } from '../scopes.tsx';
import { FakeCallMedia } from '../testing/fake_call_media.ts';
import { FakeChat } from '../testing/fake_chat.ts';
import { PageNavigator } from '../toolkit/navigator.tsx';
import { ChatCallController } from './call_controller.ts';
import type { WebRtcCallMedia } from './call_media.ts';
import { ChatCallHost } from './chat_call_host.tsx';

let root: Root;
let fake: FakeChat;
let calls: ChatCallController;
let colour: string;
let painting: ReturnType<typeof setInterval>;

beforeEach(async () => {
  fake = new FakeChat();
  fake.backend
    .on('GET', '/chat/calls/active', () => ({ call: null }))
    .on('POST', '/chat/calls/:id/action', () => ({ call: { ...ringing, status: 'active', revision: 2 } }));
  const media = Object.assign(new FakeCallMedia(), { remoteStream: portrait() });
  calls = new ChatCallController(fake.chat, () => media as unknown as WebRtcCallMedia);
  await fake.connect();
  const navigator = new PageNavigator({ generate: (name) => ({ name, transition: 'none', render: () => null }) });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  flushSync(() =>
    root.render(
      <AppScope value={{ session: fake.session } as AppScopes}>
        <ChatCallHost calls={calls} navigator={navigator} pages={{ current: null }} />
      </AppScope>,
    ),
  );
});
afterEach(() => {
  vi.restoreAllMocks();
  clearInterval(painting);
  root.unmount();
  calls.dispose();
  fake.chat.dispose();
  document.body.replaceChildren();
});

const ringing = {
  id: 'k1',
  conversationId: 'c1',
  kind: 'video',
  status: 'ringing',
  caller: { id: 'bia', displayName: 'Bia' },
  callee: { id: 'me', displayName: 'Ana Lima' },
  revision: 1,
};

/** A portrait video. */
function portrait(): MediaStream {
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = [180, 640];
  const context = canvas.getContext('2d')!;
  colour = 'teal';
  painting = setInterval(() => {
    context.fillStyle = colour;
    context.fillRect(0, 0, 180, 640);
  }, 100);
  return canvas.captureStream(10);
}

test('a portrait video leaves the call controls on the screen', async () => {
  fake.socket.say({ type: 'call', call: ringing });
  await calls.accept();
  await expect.poll(() => document.querySelector('video')?.videoHeight, { timeout: 10_000 }).toBe(640);
  const { bottom } = page.getByRole('button', { name: 'Encerrar' }).element().getBoundingClientRect();
  expect(bottom).toBeLessThan(innerHeight);
});

test('the person card replaces a black or frozen video', async () => {
  fake.socket.say({ type: 'call', call: ringing });
  await calls.accept();
  const isVisible = () => document.querySelector('video[data-showing]')?.checkVisibility({ opacityProperty: true });
  await expect.poll(isVisible, { timeout: 10_000 }).toBe(true);
  colour = 'black';
  await expect.poll(isVisible, { timeout: 5_000 }).toBe(false);
  colour = 'teal';
  await expect.poll(isVisible, { timeout: 5_000 }).toBe(true);
  clearInterval(painting);
  await expect.poll(isVisible, { timeout: 8_000 }).toBe(false);
});

test("a frozen video is hidden in browsers that don't count its frames", async () => {
  vi.spyOn(HTMLVideoElement.prototype, 'getVideoPlaybackQuality').mockReturnValue({
    totalVideoFrames: 0,
  } as VideoPlaybackQuality);
  fake.socket.say({ type: 'call', call: ringing });
  await calls.accept();
  const isVisible = () => document.querySelector('video[data-showing]')?.checkVisibility({ opacityProperty: true });
  await expect.poll(isVisible, { timeout: 10_000 }).toBe(true);
  // Longer than the limit for a frozen video.
  await new Promise((resolve) => setTimeout(resolve, 4_000));
  expect(isVisible()).toBe(true);
  clearInterval(painting);
  await expect.poll(isVisible, { timeout: 8_000 }).toBe(false);
});

test('screen readers learn who calls and how the call goes, and Escape returns to the previous focus', async () => {
  const button = document.body.appendChild(document.createElement('button'));
  button.focus();
  fake.socket.say({ type: 'call', call: ringing });
  await expect.element(page.getByRole('dialog', { name: 'Chamada de vídeo: Bia' })).toHaveFocus();
  const news = () => document.querySelector('[role=dialog] [role=status]')?.textContent;
  expect(news()).toBe('Está chamando por vídeo');
  await userEvent.keyboard('{Escape}');
  expect(calls.busy).toBe(true);
  await userEvent.click(page.getByRole('button', { name: 'Recusar' }));
  await expect.poll(news).toBe('Chamada recusada');
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => document.activeElement).toBe(button);
});

test('a tap that was meant for what was there before neither answers nor ends a call', async () => {
  const style = document.head.appendChild(document.createElement('style'));
  // Longer than on the device, because a busy machine may need more time for the tap.
  style.textContent = '.appears-unasked { animation-duration: 60s !important }';
  const answer = page.getByRole('button', { name: 'Atender' });
  const hangUp = page.getByRole('button', { name: 'Encerrar' });
  const takesTaps = async (button: typeof answer) => {
    await expect.element(button).toBeVisible();
    const { left, top } = button.element().getBoundingClientRect();
    return button.element().contains(document.elementFromPoint(left + 27, top + 27));
  };
  fake.socket.say({ type: 'call', call: { ...ringing, kind: 'audio' } });
  expect(await takesTaps(answer)).toBe(false);
  // The response can take long enough for an impatient second tap.
  await calls.accept();
  expect(await takesTaps(hangUp)).toBe(false);
  style.remove();
  await hangUp.click();
  await expect.poll(() => fake.backend.sent('POST', '/chat/calls/:id/action').at(-1)?.body?.action).toBe('end');
});
