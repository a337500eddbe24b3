import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { GiftPlaybackQueue } from '../../gifts/playing/gift_queue.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { person } from '../../testing/fake_live.ts';
import { SvipArrivalOverlay } from './arrival_overlay.tsx';
import { SvipArrivalQueue } from './arrival_queue.ts';

let root: Root;
let queue: SvipArrivalQueue;
beforeEach(() => {
  queue = new SvipArrivalQueue(new GiftPlaybackQueue(() => {}), () => Date.now());
});
afterEach(() => {
  root.unmount();
  queue.dispose();
  document.body.replaceChildren();
  document.documentElement.style.fontSize = '';
});

function show(width: number, height: number, more = {}) {
  const place = document.body.appendChild(document.createElement('div'));
  place.style.cssText = `position: relative; width: ${width}px; height: ${height}px`;
  root = createRoot(place);
  root.render(<SvipArrivalOverlay queue={queue} api={new FakeBackend().session().api} />);
  const arrival = { id: '7', type: 'arrival', createdAt: new Date().toISOString(), arrival: { level: 2 } };
  queue.observeBatch([{ ...arrival, user: { ...person('eva', 'Eva Lima'), ...more } }], true);
}
/** The car's picture, or the icon that replaces it. */
const car = () => document.querySelector('[aria-hidden] img, [aria-hidden] svg')!;
const isVisible = (text: string) =>
  [...document.querySelectorAll('[aria-hidden] bdi')].some(
    (name) => name.textContent === text && name.checkVisibility(),
  );

test('an entrance is announced once to screen readers and disappears', async () => {
  show(400, 400);
  await expect.element(page.getByRole('status')).toHaveTextContent('SVIP 2. Eva Lima. Entrou na sala');
  expect(isVisible('Eva Lima')).toBe(true);
  expect(car().checkVisibility()).toBe(true);
  await expect.poll(() => document.querySelector('[aria-hidden]'), { timeout: 5_000 }).toBeNull();
});

test.each([
  ['a member', { level: 7 }, 'SVIP 7. Eva Lima'],
  ['a user without a membership', null, 'Eva Lima'],
])("an entrance from the shop doesn't change the level of %s", async (_, svip, words) => {
  show(400, 400, { frame: { svip } });
  await expect.element(page.getByRole('status')).toHaveTextContent(new RegExp(`^${words}`));
  expect(car().getAttribute('src')).toContain('arrival-2');
});

test.each([
  ['hides the car if the height is too small', 400, 150, { name: true, car: false }],
  ['shows nothing if the width is too small', 200, 300, { name: false, car: false }],
])('%s', async (_, width, height, seen) => {
  show(width, height);
  await expect.poll(car).not.toBeNull();
  expect({ name: isVisible('Eva Lima'), car: car().checkVisibility() }).toEqual(seen);
});

test("with large text, a name that would be cut off at the top isn't shown", async () => {
  document.documentElement.style.fontSize = '200%';
  show(400, 100);
  await expect.poll(car).not.toBeNull();
  expect(isVisible('Eva Lima')).toBe(false);
});
