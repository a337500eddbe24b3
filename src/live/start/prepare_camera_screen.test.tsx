/*
 * Tests the camera preparation page in a real browser, against a simulated back-end and a
 * simulated source of calls. Before each test, `getUserMedia` is wrapped so that `tracks` records
 * what the page opens, which lets the tests check whether devices are on, muted or released. Each
 * test first arranges answers, calls or permissions as needed and then calls `show`, because the
 * page may use them as soon as it is mounted. The variables at the top are shared, so the hooks
 * renew or reset them around each test.
 */
import { ThemeProvider } from '@mui/material/styles';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { runningCall } from '../../device/running_call.ts';
import { MediaCaptureLock } from '../../media/capture/capture_lock.ts';
import { AppScope, type AppScopes } from '../../scopes.tsx';
import { MediaLive } from '../../testing/media_live.ts';
import { orvikTheme } from '../../theme.ts';
import { NavigatorView, PageNavigator } from '../../toolkit/navigator.tsx';
import { ValueNotifier } from '../../toolkit/notifier.ts';
import { LiveController } from '../room/live_controller.ts';
import { LivePrepareScreen } from './prepare_camera_screen.tsx';

let live: MediaLive;
let root: Root;
let navigator: PageNavigator;
/** All tracks that were opened on the device. */
let tracks: MediaStreamTrack[];
/** The functions with which a call takes the microphone from other features. */
const releases = new Set<(video: boolean) => Promise<void>>();
/**
 * Takes the place of the call controller. Tests start a call by running the functions in
 * `releases` themselves.
 */
const calls = {
  isRunning: false,
  registerMediaRelease(release: (video: boolean) => Promise<void>) {
    // A call that already runs at registration takes the devices at once. `false` stands for a
    // call without video.
    if (this.isRunning) void release(false);
    releases.add(release);
    return () => releases.delete(release);
  },
};

const title = page.getByLabelText('Título da transmissão');
const startButton = page.getByRole('button', { name: 'Começar minha live' });

beforeEach(() => {
  live = new MediaLive();
  live.host();
  tracks = [];
  // Taken before the spy is installed, or the wrapper would call itself. It needs `bind`, because
  // browsers reject `getUserMedia` without its `MediaDevices` object.
  const open = window.navigator.mediaDevices.getUserMedia.bind(window.navigator.mediaDevices);
  vi.spyOn(window.navigator.mediaDevices, 'getUserMedia').mockImplementation(async (wish) => {
    const stream = await open(wish);
    // Ended tracks stay in the list, so a test can also prove that everything opened earlier was
    // released.
    tracks.push(...stream.getTracks());
    return stream;
  });
});
afterEach(() => {
  root.unmount();
  live.close();
  releases.clear();
  calls.isRunning = false;
  runningCall.value = false;
  vi.restoreAllMocks();
});

function show(): void {
  const session = live.backend.session({ id: 'me' });
  // Only the session and the member's calls are provided. The cast hides from the type checker
  // that the other scopes are absent.
  const scopes = { session, member: new ValueNotifier({ calls }) } as unknown as AppScopes;
  navigator = new PageNavigator({
    // Other routes render just their name. The real page of a live is therefore never mounted, and
    // tests look at `navigator.top` instead.
    generate: (name) => ({ name, render: () => (name === '/transmitir/camera' ? <LivePrepareScreen /> : name) }),
  });
  void navigator.open('/transmitir/camera');
  const place = document.body.appendChild(document.createElement('div'));
  root = createRoot(place);
  root.render(
    <AppScope value={scopes}>
      <ThemeProvider theme={orvikTheme}>
        <NavigatorView navigator={navigator} renderFailure={() => null} />
      </ThemeProvider>
    </AppScope>,
  );
}

/**
 * The check of the length matters, because `every` is true for an empty list and would pass before
 * any device was opened.
 */
const isOn = () => tracks.length > 0 && tracks.every((track) => track.readyState === 'live');
const isGivenBack = () => tracks.length > 0 && tracks.every((track) => track.readyState === 'ended');

test("the preview becomes the live's page, with one live and the camera still on", async () => {
  show();
  await expect.element(startButton).toBeEnabled();
  await startButton.click();
  await expect.element(page.getByText('Escreva um título com pelo menos 3 caracteres.')).toBeVisible();
  await expect.element(title).toHaveFocus();

  // The title has the focus and is now long enough, so validation wouldn't stop a start. Only the
  // form's own handling of Enter keeps the request from being sent.
  await userEvent.keyboard('Boa noite{Enter}');
  expect(live.backend.sent('POST', '/lives')).toEqual([]);

  live.backend.on('POST', '/lives', () => {
    throw live.backend.refuse(409, 'BUSY', 'Você já tem uma live aberta.');
  });
  await startButton.click();
  await expect.element(page.getByRole('alert').filter({ hasText: 'Você já tem uma live aberta.' })).toBeVisible();
  await expect.element(title).toHaveValue('Boa noite');

  // Holds back the answer of the back-end, so that the start stays unfinished until `resolve`.
  const created = Promise.withResolvers<object>();
  live.backend.on('POST', '/lives', () => created.promise);
  const button = startButton.element() as HTMLButtonElement;
  // Clicks on the element itself, since a locator would wait until the button is enabled. The
  // second click comes without a pause and must be stopped by `starting`.
  button.click();
  button.click();
  await expect.element(page.getByText('Conectando sua transmissão…')).toBeVisible();
  // The page can't be left with Back while the live is starting.
  expect(navigator.maybePop()).toBe(false);
  created.resolve({ live: { id: 'minha', status: 'preparing', ...live.live } });
  await vi.waitFor(() => expect(navigator.top.name).toBe('/live/minha'), 10_000);
  // The form may still be visible after the handover. `handedOver` must stop this click, as
  // `starting` is false again.
  button.click();
  // One request was refused and one succeeded. The extra clicks have added none.
  expect(live.backend.sent('POST', '/lives')).toHaveLength(2);
  await vi.waitFor(() => expect(button.isConnected).toBe(false));
  const controller = navigator.top.argument as LiveController;
  // After the handover, the form no longer disposes the controller, so the test has to.
  onTestFinished(() => controller.dispose());
  expect(controller).toBeInstanceOf(LiveController);
  expect(controller.isOpen && isOn()).toBe(true);
});

test.each([
  ['is answered while the live is starting', false],
  ['runs in another tab', true],
])('the live that is being started never sends a call that %s', async (_, isRunning) => {
  const created = Promise.withResolvers<object>();
  live.backend.on('POST', '/lives', () => created.promise);
  calls.isRunning = isRunning;
  show();
  await title.fill('Boa noite');
  await startButton.click();
  // Waits for the request, so that the call arrives in the middle of the start.
  await vi.waitFor(() => expect(live.backend.sent('POST', '/lives')).toHaveLength(1));
  if (!isRunning) for (const release of releases) await release(false);
  calls.isRunning = false;
  created.resolve({ live: { id: 'minha', status: 'preparing', ...live.live } });
  await vi.waitFor(() => expect(navigator.top.name).toBe('/live/minha'), 10_000);
  const controller = navigator.top.argument as LiveController;
  onTestFinished(() => controller.dispose());
  // Reads the tracks that the connection really sends. The microphone's track is present but
  // disabled, which sends silence, while the camera goes on because the call has no video.
  const sent = controller.media.link!.peer!.connection.getSenders().map(({ track }) => [track?.kind, track?.enabled]);
  expect(sent).toEqual([
    ['audio', false],
    ['video', true],
  ]);
});

// The microphone is muted before the call, so the end of the call must bring back the camera but
// not the microphone. This is why `muteDuringCalls` remembers both settings and toggles only what
// differs.
test('a call during the preview leaves it as it was', async () => {
  show();
  await expect.element(startButton).toBeEnabled();
  await page.getByRole('button', { name: 'Silenciar microfone' }).click();
  runningCall.value = true;
  for (const release of releases) await release(true);
  await expect.element(startButton).toBeDisabled();
  runningCall.value = false;
  await expect.element(startButton).toBeEnabled();
  // Leaves out ended tracks, which remain in `tracks` if a device was closed and opened again.
  const open = () => tracks.filter(({ readyState }) => readyState === 'live');
  await expect
    .poll(() => open().map(({ kind, enabled }) => [kind, enabled]))
    .toEqual([
      ['audio', false],
      ['video', true],
    ]);
});

test('a host who is already live can end that live or open it', async () => {
  const refusal = 'Você já tem uma live no ar.';
  live.backend.on('POST', '/lives', () => {
    throw live.backend.refuse(409, 'LIVE_ALREADY_ACTIVE', refusal);
  });
  // The first page lists only another host's live and points to `next`, where the live of `me` is.
  // The search must follow the cursor and compare hosts to find `minha`.
  live.backend.on('GET', '/lives', ({ query }) =>
    query.get('cursor') === 'next'
      ? { lives: [{ id: 'minha', host: { id: 'me' } }] }
      : { lives: [{ id: 'alheia', host: { id: 'rui' } }], nextCursor: 'next' },
  );
  show();
  await title.fill('Boa noite');
  await startButton.click();
  const end = page.getByRole('button', { name: 'Encerrar live' });
  await end.click();
  // Limited to the dialog, because the button behind it has the same name.
  await page.getByRole('dialog').getByRole('button', { name: 'Encerrar live' }).click();
  await expect.element(page.getByText(refusal)).not.toBeInTheDocument();
  await expect.element(end).not.toBeInTheDocument();
  expect(live.backend.sent('POST', '/lives/:id/end').map(({ path }) => path)).toEqual(['/lives/minha/end']);

  // The back-end still refuses, so this attempt finds the running live again and offers to open
  // it.
  await startButton.click();
  await page.getByRole('button', { name: 'Entrar na live' }).click();
  await vi.waitFor(() => expect(navigator.top.name).toBe('/live/minha'));
  // Checked without waiting: the devices must be released before the page changes, the order that
  // `LivePreparation.changeTo` keeps.
  expect(isGivenBack()).toBe(true);
});

test('leaving the page releases camera and microphone', async () => {
  show();
  await expect.element(startButton).toBeEnabled();
  expect(isOn()).toBe(true);
  // No live was started, so disposing the form also disposes the controller and thereby stops the
  // tracks.
  navigator.pop();
  await vi.waitFor(() => expect(isGivenBack()).toBe(true));
});

test('a blocked camera opens as soon as the user allows it where the page says', async () => {
  const permission = Object.assign(new EventTarget(), { state: 'denied' });
  vi.spyOn(window.navigator.permissions, 'query').mockResolvedValue(permission as unknown as PermissionStatus);
  // Rejects only the first call. The next one reaches the recording wrapper and opens the devices.
  vi.mocked(window.navigator.mediaDevices.getUserMedia).mockRejectedValueOnce(new DOMException('', 'NotAllowedError'));
  show();
  await expect.element(page.getByText('ícone ao lado do endereço', { exact: false })).toBeVisible();
  // Set before the event, so that a listener which reads `state` finds the new value.
  permission.state = 'granted';
  permission.dispatchEvent(new Event('change'));
  await expect.element(startButton).toBeEnabled();
  await expect.element(page.getByText('ícone ao lado do endereço', { exact: false })).not.toBeInTheDocument();
});

test('a refused camera can be retried; if an audio room uses the microphone, the page says so and leads back', async () => {
  vi.mocked(window.navigator.mediaDevices.getUserMedia).mockRejectedValueOnce(new DOMException('', 'NotAllowedError'));
  show();
  await expect
    .element(page.getByText('Permita o acesso à câmera e ao microfone para preparar sua live.'))
    .toBeVisible();
  await expect.element(startButton).toBeDisabled();
  await page.getByRole('button', { name: 'Permitir câmera e microfone' }).click();
  await expect.element(startButton).toBeEnabled();
  // Unmounting gives up the camera, which an audio room needs before it can take the lock. `show`
  // then creates a new root, which `afterEach` unmounts.
  root.unmount();

  const audioRoom = {};
  onTestFinished(() => MediaCaptureLock.releaseAudioRoom(audioRoom));
  // Repeated until it succeeds, because the lock may not be free right after unmounting.
  await vi.waitFor(() => expect(MediaCaptureLock.acquireAudioRoom(audioRoom)).toBe(true));
  show();
  await expect.element(page.getByText('Saia do microfone da sala de áudio antes de abrir a câmera.')).toBeVisible();
  await page.getByRole('region').getByRole('button', { name: 'Voltar' }).click();
  expect(navigator.top.name).toBe('/');
});
