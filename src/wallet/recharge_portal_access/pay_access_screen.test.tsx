import { ThemeProvider } from '@mui/material/styles';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { runningCall } from '../../device/running_call.ts';
import { AppScope, type AppScopes } from '../../scopes.tsx';
import { cameraThatSees } from '../../testing/code_camera.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { orvikTheme } from '../../theme.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { NavigatorView, PageNavigator } from '../../toolkit/navigator.tsx';
import { PayAccessPage } from './pay_access_screen.tsx';

let root: Root;
let navigator: PageNavigator;
let backend: FakeBackend;
let streams: MediaStream[];
let code: string;

beforeEach(() => {
  streams = [];
  code = 'nothing of ours';
  vi.spyOn(window.navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => {
    const stream = cameraThatSees(code);
    streams.push(stream);
    return stream;
  });
  backend = new FakeBackend()
    .on('POST', '/pay/access/inspect', () => ({}))
    .on('POST', '/pay/access/approve', () => ({}));
  navigator = new PageNavigator({ generate: (name) => ({ name, render: () => <p>Below</p> }) });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={{ session: backend.session() } as AppScopes}>
      <ThemeProvider theme={orvikTheme}>
        <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
      </ThemeProvider>
    </AppScope>,
  );
});
afterEach(() => {
  root.unmount();
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

const camerasRun = () => streams.filter((stream) => stream.active).length;
const camerasAre = (count: number) => expect.poll(camerasRun, { timeout: 10_000 }).toBe(count);

test('the camera is released whenever the page isn’t on top', async () => {
  void navigator.push({ render: () => <PayAccessPage /> });
  await camerasAre(1);
  for (const [leave, come] of [
    [() => void navigator.open('/other'), () => navigator.pop()],
    [() => appLifecycle.pause(true), () => appLifecycle.pause(false)],
    [() => (runningCall.value = true), () => (runningCall.value = false)],
  ] as const) {
    leave();
    await camerasAre(0);
    come();
    await camerasAre(1);
  }
  const video = document.querySelector('video')!;
  navigator.maybePop();
  await camerasAre(0);
  // With its stream, Chromium would keep the video and the closed page in memory.
  await expect.poll(() => video.srcObject).toBeNull();
});

test('a user who approves a code before the camera has opened returns to the previous page', async () => {
  code = 'orvik-pay:v1:abc';
  void navigator.push({ render: () => <PayAccessPage /> });
  const question = page.getByRole('dialog', { name: 'Conectar sua conta ao Orvik Pay?' });
  await expect.element(question).toBeVisible();
  expect(camerasRun()).toBe(0);
  await question.getByRole('button', { name: 'Autorizar acesso' }).click();
  await expect.element(page.getByText('Acesso autorizado. Continue no Pay.')).toBeVisible();
  expect(backend.sent('POST', '/pay/access/approve')[0]!.body).toEqual({ qr: code, approve: true });
  expect([navigator.routes.length, camerasRun()]).toEqual([1, 0]);
});
