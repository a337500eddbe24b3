import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';
import { OrvikApi } from '../data/api.ts';
import { FramedAvatar } from './framed_avatar.tsx';

test('a picture that the network has interrupted loads again when the network is back', () => {
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  flushSync(() => root.render(<FramedAvatar api={new OrvikApi()} name="Ana Lima" avatarUrl="/ana.png" size={40} />));
  flushSync(() => place.querySelector('img')!.dispatchEvent(new Event('error')));
  expect(place.textContent).toBe('AL');
  flushSync(() => window.dispatchEvent(new Event('online')));
  expect(place.querySelector('img')).not.toBeNull();
  root.unmount();
  place.remove();
});
