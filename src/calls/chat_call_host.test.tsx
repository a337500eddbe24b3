import { createRef } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { OrvikAppState } from '../app_state.ts';
import { AppScope } from '../scopes.tsx';
import { FakeBackend } from '../testing/fake_backend.ts';
import { lazyComponent } from '../toolkit/lazy_component.tsx';
import { CallBoundary } from './call_boundary.tsx';
import { ChatCallHost } from './chat_call_host.tsx';

test('Back closes no page below a call, and closes the call screen after the call', async () => {
  const call = { id: 'k1', status: 'ringing', caller: { id: 'bia', displayName: 'Bia' }, callee: { id: 'me' } };
  const state = new OrvikAppState(new FakeBackend().on('GET', '/chat/calls/:id', () => ({ call })).session());
  onTestFinished(() => state.dispose());
  await state.prepareMember();
  const { navigator } = state;
  const { calls } = state.member.value!;
  const pages = createRef<HTMLDivElement>();
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  onTestFinished(() => root.unmount());
  root.render(
    <AppScope value={state}>
      <div ref={pages}>
        <button type="button">Below</button>
      </div>
      <ChatCallHost calls={calls} navigator={navigator} pages={pages} />
    </AppScope>,
  );
  void navigator.push({ render: () => null });
  calls.apply(call);
  await expect.element(page.getByRole('dialog', { name: 'Bia' })).toBeVisible();
  expect([navigator.maybePop(), calls.busy, pages.current!.inert]).toEqual([false, true, true]);
  // A live that was opening when the call came in.
  const ask = vi.fn();
  void navigator.push({ render: () => null });
  navigator.top.guards.add({ allowed: false, onRefused: ask });
  expect([navigator.maybePop(), ask.mock.calls.length]).toEqual([false, 0]);
  navigator.pop();
  calls.apply({ ...call, status: 'ended' });
  expect([navigator.maybePop(), calls.call]).toEqual([false, undefined]);
  await vi.waitFor(() => expect(navigator.maybePop()).toBe(true));
  expect(pages.current!.inert).toBe(false);
});

test("if the call screen can't be loaded, the app keeps working and the call can be ended", async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const call = { id: 'k1', status: 'ringing', caller: { id: 'bia', displayName: 'Bia' }, callee: { id: 'me' } };
  const state = new OrvikAppState(
    new FakeBackend()
      .on('GET', '/chat/calls/:id', () => ({ call }))
      .on('POST', '/chat/calls/:id/action', () => ({ call: { ...call, status: 'rejected' } }))
      .session(),
  );
  onTestFinished(() => state.dispose());
  await state.prepareMember();
  const { calls } = state.member.value!;
  const load = vi.fn(async () => {
    throw new TypeError('Failed to fetch dynamically imported module');
  });
  const Missing = lazyComponent(load);
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  onTestFinished(() => root.unmount());
  root.render(
    <AppScope value={state}>
      <button type="button">Below</button>
      <CallBoundary calls={calls}>
        <Missing />
      </CallBoundary>
    </AppScope>,
  );
  // Each attempt includes an automatic retry.
  await vi.waitFor(() => expect(load).toHaveBeenCalledTimes(2), 5_000);
  await expect.element(page.getByRole('button', { name: 'Below' })).toBeVisible();
  expect(document.querySelector('[role="alert"]')).toBeNull();
  calls.apply(call);
  await page.getByRole('button', { name: 'Encerrar' }).click();
  expect([load.mock.calls.length, calls.call]).toEqual([4, undefined]);
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});
