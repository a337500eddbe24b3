/*
 * Renders the call host beside a page and checks who receives Back: the call's dialog while it is
 * open, and the pages only after it has gone. The controller gets its states directly through
 * `apply()`, first ringing and then ended.
 */
import { createRef } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { OrvikAppState } from '../app_state.ts';
import { AppScope } from '../scopes.tsx';
import { FakeBackend } from '../testing/fake_backend.ts';
import { ChatCallHost } from './call_host.tsx';

test('Back closes nothing below a call, and puts it away when it is over', async () => {
  const call = { id: 'k1', status: 'ringing', caller: { id: 'bia', displayName: 'Bia' }, callee: { id: 'me' } };
  const state = new OrvikAppState(new FakeBackend().on('GET', '/chat/calls/:id', () => ({ call })).session());
  await state.prepareMember();
  const { navigator } = state;
  const { calls } = state.member.value!;
  const pages = createRef<HTMLDivElement>();
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={state}>
      <div ref={pages}>
        <button type="button">Below</button>
      </div>
      <ChatCallHost calls={calls} navigator={navigator} pages={pages} />
    </AppScope>,
  );
  // Gives Back a page to close. Without it, a false from `maybePop()` wouldn't show that the call
  // had held Back up.
  void navigator.push({ render: () => null });
  calls.apply(call);
  await expect.element(page.getByRole('dialog', { name: 'Bia' })).toBeVisible();
  expect([navigator.maybePop(), calls.busy, pages.current!.inert]).toEqual([false, true, true]);
  calls.apply({ ...call, status: 'ended' });
  expect([navigator.maybePop(), calls.call]).toEqual([false, undefined]);
  // Repeated, because the host lets go of Back only some time after the call is dismissed. The
  // first true closes the page pushed above.
  await vi.waitFor(() => expect(navigator.maybePop()).toBe(true));
  expect(pages.current!.inert).toBe(false);
  root.unmount();
  state.dispose();
});
