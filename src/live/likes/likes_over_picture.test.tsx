import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { NavigatorView, PageNavigator } from '../../toolkit/navigator.tsx';
import { Notifier } from '../../toolkit/notifier.ts';
import { RoomAnchors } from '../shared/room_anchors.ts';
import type { RoomPage } from '../shared/room_page_types.ts';
import { LiveLikeEffectFeed, type LiveLikeStyle } from './hearts/live_like_effects.ts';
import { LiveLikeAction } from './like_button.tsx';
import { LiveLikeStageOverlay } from './likes_over_picture.tsx';

class FakeController extends Notifier {
  readonly likeEffects = new LiveLikeEffectFeed();

  come(id: string, style: LiveLikeStyle): void {
    const now = Date.now();
    this.likeEffects.observe([{ id, roomId: 'room', style, createdAt: new Date(now).toISOString() }], now);
    this.notify();
  }
}

/** The worker paints the canvas, but its newest frame can be copied. */
function paintedPixels(canvas: HTMLCanvasElement): number {
  const copy = new OffscreenCanvas(canvas.width, canvas.height).getContext('2d')!;
  copy.drawImage(canvas, 0, 0);
  const { data } = copy.getImageData(0, 0, canvas.width, canvas.height);
  return data.filter((value, index) => index % 4 === 3 && value > 0).length;
}

test('own likes are shown at once, the supreme heart fills the picture, and leaving ends the worker', async () => {
  const controller = new FakeController();
  controller.likeEffects.reset({ roomId: 'room', after: '0' });
  const page = { controller, anchors: new RoomAnchors() } as unknown as RoomPage;
  const like = vi.fn();
  const navigator = new PageNavigator({
    generate: (name) => ({
      name,
      transition: 'none',
      render: () => (
        <div ref={page.anchors.mark('stage')} style={{ position: 'fixed', inset: 0 }}>
          <input aria-label="chat" />
          <LiveLikeStageOverlay page={page} action={<LiveLikeAction level={0} onPress={like} />} />
        </div>
      ),
    }),
  });
  const terminate = vi.spyOn(Worker.prototype, 'terminate');
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(<NavigatorView navigator={navigator} renderFailure={() => null} />);
  await expect.poll(() => document.querySelector('button')).not.toBeNull();
  const corner = document.querySelector('canvas')!;

  document.querySelector('input')!.focus();
  await userEvent.click(document.querySelector('button')!);
  expect(like).toHaveBeenCalledOnce();
  expect(document.activeElement).toBe(document.querySelector('input'));
  await expect.poll(() => paintedPixels(corner)).toBeGreaterThan(100);
  await expect.poll(() => paintedPixels(corner), { timeout: 4000 }).toBe(0);

  controller.come('1', 'legendary');
  await expect.poll(() => document.body.textContent).toContain('Coração Supremo');
  const burst = document.querySelector<HTMLCanvasElement>('b')!.parentElement!.querySelector('canvas')!;
  await expect.poll(() => paintedPixels(burst)).toBeGreaterThan(10_000);
  await expect.poll(() => document.querySelector('b'), { timeout: 5000 }).toBeNull();

  // After the picture was scrolled out and back in, old hearts must not fly again.
  const stage = page.anchors.element('stage')!;
  stage.style.display = 'none';
  await expect.poll(() => document.querySelector('button')).toBeNull();
  expect(terminate).toHaveBeenCalledOnce();
  stage.style.display = '';
  await expect.poll(() => document.querySelector('button')).not.toBeNull();
  await new Promise(requestAnimationFrame);
  expect(document.querySelector('b')).toBeNull();

  root.unmount();
  expect(terminate).toHaveBeenCalledTimes(2);
  expect([controller.hasListeners, page.anchors.hasListeners]).toEqual([false, false]);
});
