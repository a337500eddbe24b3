/*
 * Runs the page of a live in a real browser against a fake backend and checks what viewers and
 * hosts see, hear announced and send. A test first puts the controller of `FakeLive` into a state,
 * by `live.watch()` or `host()`, then mounts the page with `show()`, and then acts through clicks,
 * socket messages or the navigator. Handlers set with `live.backend.on` must be in place before
 * the action that triggers their request. The tests share `live`, `root`, `navigator`, `screenOn`
 * and `letGo`, so they can't run at the same time. Cleanup unmounts `root`, so a test has to call
 * `show()`.
 */
import { ThemeProvider } from '@mui/material/styles';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { LiveCatalogEntry } from '../../discovery/live_catalog_entry.ts';
import { LiveGift } from '../../gifts/live_gift.ts';
import { LiveMessage } from '../../people/live_message.ts';
import { AppScope, type AppScopes } from '../../scopes.tsx';
import { Drafts } from '../../session/drafts.ts';
import { chatLine, FakeLive, person, settle } from '../../testing/fake_live.ts';
import { colouredPicture, webpFile } from '../../testing/webp_file.ts';
import { orvikTheme } from '../../theme.ts';
import { keyboardInset } from '../../toolkit/keyboard.ts';
import { NavigatorView, PageNavigator } from '../../toolkit/navigator.tsx';
import { ValueNotifier } from '../../toolkit/notifier.ts';
import { LiveRoomScreen } from './live_room_screen.tsx';

let live: FakeLive;
let root: Root;
let navigator: PageNavigator;
/** The values sent to `setKeepScreenOn`. */
let screenOn: unknown[];

beforeEach(() => {
  screenOn = [];
  // Must be in place before the page mounts, because the page asks for the screen to stay on as
  // soon as it is open. Calls on other channels resolve to undefined and leave no trace in
  // `screenOn`.
  window.orvikHost = {
    async invoke(channel, _method, { enabled }) {
      if (channel === 'orvik/live_screen') screenOn.push(enabled);
    },
  };
  live = new FakeLive();
});
// Unmounting comes first, so that the page's own cleanup still finds the controller and
// `window.orvikHost`. Some tests have already had the page dispose of the controller, so `dispose`
// has to accept a second call.
afterEach(() => {
  root.unmount();
  live.controller.dispose();
  delete window.orvikHost;
  vi.restoreAllMocks();
  document.body.replaceChildren();
  // The property sits on the root element, which emptying the body doesn't touch. Left in place,
  // it would shift the layout in the next test.
  document.documentElement.style.removeProperty('--keyboard-inset');
});

/** The function with which a call takes microphone and sound from the live. */
let letGo: ((video: boolean) => Promise<void>) | undefined;
/**
 * Holds just the function registered last. Because the returned function clears it, `letGo` being
 * undefined also tells a test that the page has withdrawn its registration.
 */
const calls = {
  registerMediaRelease(release: typeof letGo) {
    letGo = release;
    return () => {
      letGo = undefined;
    };
  },
};

/** Opens the page of the live "sala" over a home page. `handedOver` is the argument of its route. */
function show(handedOver: unknown = live.controller): void {
  // The default argument is read at the time of the call, so a test may replace `live` beforehand.
  // It also applies when `undefined` is passed explicitly.
  navigator = new PageNavigator({
    generate: (name) => ({
      name,
      transition: 'none',
      // Routes other than '/' all render the live "sala" with the same argument. '/live/outra'
      // therefore adds a second page with the same content, and tests that open it compare route
      // names or count pages.
      render: () => (name === '/' ? 'Início' : <LiveRoomScreen liveId="sala" handedOver={handedOver} />),
    }),
  });
  // Opened before the first render, which leaves the stack as '/' and '/live/sala'. The home page
  // below is what Back returns to.
  void navigator.open('/live/sala');
  root = createRoot(document.body.appendChild(document.createElement('div')));
  // The id has to equal the `userId` of the controller, or the page won't take it over and creates
  // its own. The cast further down hides that just three of the scopes are filled, so a page that
  // starts to use another scope needs it added here.
  const session = live.backend.session({ id: 'me' });
  root.render(
    <AppScope
      value={{ session, drafts: new Drafts(session), member: new ValueNotifier({ calls }) } as unknown as AppScopes}
    >
      <ThemeProvider theme={orvikTheme}>
        <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
      </ThemeProvider>
    </AppScope>,
  );
}

/**
 * Turns the viewer into the host. A real host doesn't join by `watch`, but the controller ends up in the same state.
 */
async function host(): Promise<void> {
  // Has to come first, since `room` is read with `!` on the next line and is filled by joining.
  await live.watch();
  live.controller.room = live.controller.room!.merged({ host: person('me', 'Ana') });
  live.controller.isHosting = true;
}

/**
 * A locator searches the document anew at each use, so these two can be created before a page
 * exists and serve all tests.
 */
const closeButton = page.getByRole('button', { name: 'Sair da live' });
const question = page.getByRole('dialog', { name: 'Encerrar este encontro?' });
async function answer(choice: string): Promise<void> {
  // Searches inside the dialog because the page behind it has a button with the same name, 'Sair
  // da live'. Waiting for the dialog to go keeps the next step from meeting it while it closes.
  await userEvent.click(question.getByRole('button', { name: choice }));
  await expect.element(question).not.toBeInTheDocument();
}
const atHome = () => navigator.top.name === '/';

// The rows break the conditions of a takeover one at a time: same live, same user, still open. In
// the second row the controller is in "outra" while the page wants "sala", so the page makes its
// own controller and one join is sent.
test.each([
  { what: 'the running live', room: 'sala', joins: 0 },
  { what: 'another live', room: 'outra', joins: 1 },
  { what: "somebody else's controller", room: 'sala', user: 'rui', joins: 1 },
  { what: 'a live that was left', room: 'sala', closed: true, joins: 1 },
])(
  'the page takes over the controller of its own live and user, and otherwise joins: $what',
  async ({ room, user, closed, joins }) => {
    if (user) live = new FakeLive(user);
    await live.watch(room);
    if (closed) await live.controller.close();
    // Never responds: after an error, the live could count as over before a busy machine has drawn its page.
    live.backend.on('POST', '/lives/:id/media', () => new Promise(() => {}));
    // Forgets the join sent by `live.watch` above. From here on, 0 means that the controller was
    // reused and 1 that the page joined by itself.
    live.backend.requests.length = 0;
    show();
    // A count of 0 would also hold before the page has mounted, so the test waits for the page
    // before it counts.
    await expect.element(closeButton).toBeVisible();
    await expect.poll(() => live.count('POST', '/lives/:id/join')).toBe(joins);
    // Holds in the rows without a takeover too: a controller that the page doesn't adopt is not
    // disposed by it.
    expect(live.controller.disposed).toBe(false);
  },
);

test('a loading live shows the host and the number of viewers from its card', async () => {
  // The live itself never arrives, so the name and the number can come only from the card handed
  // over below.
  live.backend.on('GET', '/lives/:id', () => new Promise(() => {}));
  const host = { id: 'bia', displayName: 'Bia Lima' };
  show(LiveCatalogEntry.fromLive({ id: 'sala', title: 'Violão', viewerCount: 12, host }, undefined));
  await expect.element(page.getByRole('button', { name: 'Bia Lima' })).toBeDisabled();
  await expect.element(page.getByRole('button', { name: 'Ver espectadores: 12' })).toBeVisible();
});

test('tapping a person on a slow connection shows that their card is loading', async () => {
  await live.watch();
  // Does nothing until the request arrives and puts its `resolve` here. That is why the test waits
  // for the progress sign before it calls `answer`.
  let answer = (_: object) => {};
  live.backend.on('GET', '/lives/:id/users/:user/profile-card', () => new Promise((resolve) => (answer = resolve)));
  show();
  await userEvent.click(page.getByRole('button', { name: live.controller.room!.host.name }).first());
  const sign = page.getByRole('progressbar', { name: 'Carregando' });
  await expect.element(sign).toBeVisible();
  answer({});
  await expect.element(sign).not.toBeInTheDocument();
});

test("screen readers announce each gift once, also the user's own gift when another follows it", async () => {
  await live.watch();
  live.backend.on('POST', '/lives/:id/gifts', () => ({}));
  const news = page.getByRole('status');
  const comes = (id: number, name: string) => {
    const gift = { type: 'gift', gift: { name: 'Rosa', quantity: 2 }, user: person(name, name) };
    live.socket.say({ type: 'messages', messages: [chatLine(id, '', gift)] });
  };
  show();
  await expect.element(closeButton).toBeVisible();
  comes(101, 'Rui');
  await expect.element(news.filter({ hasText: 'Rui enviou Rosa ×2' })).toBeInTheDocument();

  // Makes a new route at each call, as the test covers the live twice.
  const cover = () => navigator.push({ name: 'folha', transition: 'none', render: () => 'Folha' });
  void cover();
  const rose = new LiveGift({ id: 'rose', name: 'Rosa', diamonds: '10' });
  const attempt = { gift: rose, quantity: 1, targetRoomId: 'sala', idempotencyKey: 'k', source: 'wallet' } as const;
  // Sent while the live is covered. The gift of Bia follows before the cover goes, so the notice
  // of the user's own gift must survive both.
  await live.controller.giftSending.send(attempt);
  comes(102, 'Bia');
  await expect.element(page.getByText('Folha')).toBeVisible();
  navigator.pop();
  await expect.element(news.filter({ hasText: 'Bia enviou Rosa ×2' })).toBeInTheDocument();
  // Keeps the DOM node instead of the locator. A locator would also find a copy inserted later,
  // whereas `isConnected` on this node turns false once it is replaced.
  const sent = page.getByText('Presente enviado.').element();

  // If the element were inserted again, screen readers would announce a second gift.
  void cover();
  await expect.element(page.getByText('Folha')).toBeVisible();
  navigator.pop();
  await expect.element(page.getByText('Folha')).not.toBeInTheDocument();
  expect(sent.isConnected).toBe(true);
});

test('the winner of a battle is announced even when the controls are hidden', async () => {
  await live.watch();
  show();
  await page.getByRole('button', { name: 'Ocultar controles da live' }).click();
  const pk = {
    id: 'b',
    status: 'finished',
    winnerRoomId: 'sala',
    challenger: { id: 'sala', host: person('bia', 'Bia') },
  };
  // `winnerRoomId` equals the id of the challenger, "sala", so the name to announce is that of the
  // challenger's host, Bia.
  live.socket.say({ type: 'pk', pk, duo: null });
  await expect.element(page.getByRole('status').filter({ hasText: 'Bia venceu o PK!' })).toBeInTheDocument();
});

test('Back closes the keyboard of the chat first, then leaves the live and releases everything', async () => {
  await live.watch();
  show();
  await expect.poll(() => screenOn).toEqual([true]);
  await userEvent.click(page.getByRole('textbox'));
  // False because the page's guard refuses the pop and handles Back itself. The first Back only
  // takes the focus from the text field.
  expect(navigator.maybePop()).toBe(false);
  // Gives a wrongly started navigation time to show before the route is checked.
  await settle();
  expect(navigator.top.name).toBe('/live/sala');
  expect(document.activeElement?.tagName).not.toBe('TEXTAREA');

  navigator.maybePop();
  await expect.poll(atHome).toBe(true);
  // Disposal happens in the cleanup of the page's effect, which may run after the navigator has
  // already changed its top route, hence a poll of its own.
  await expect.poll(() => live.controller.disposed).toBe(true);
  expect(live.controller.hasListeners).toBe(false);
  expect(live.count('POST', '/lives/:id/leave')).toBe(1);
  expect(screenOn).toEqual([true, false]);
});

test('a host is asked before the live ends for everybody, and is told when ending takes longer', async () => {
  await host();
  show();
  await expect.element(page.getByRole('button', { name: 'Encerrar transmissão' })).toBeVisible();
  navigator.maybePop();
  await answer('Continuar ao vivo');
  expect(live.count('POST', '/lives/:id/end')).toBe(0);

  live.backend.on('POST', '/lives/:id/end', () => {
    throw live.backend.refuse(503, 'BUSY', 'Tente daqui a pouco.');
  });
  navigator.maybePop();
  await answer('Encerrar live');
  await expect.element(page.getByText('a live ainda não foi encerrada', { exact: false })).toBeVisible();
  // Nothing is clicked after this, so the summary can appear only if the page's side repeats the
  // request to end by itself.
  live.backend.on('POST', '/lives/:id/end', () => ({ summary: { uniqueViewers: 7 }, live: { status: 'ended' } }));
  await expect.element(page.getByText('Pessoas alcançadas')).toBeVisible();
  // The live is over, so no question is necessary.
  navigator.maybePop();
  await expect.poll(atHome).toBe(true);
});

test('a host whose live runs on another device can leave the page without ending it', async () => {
  // The host has the id of the signed-in user, but `isHosting` isn't set as in `host()`. This is
  // how a live looks when its broadcast runs in another session.
  live.live = { host: person('me', 'Ana') };
  show(undefined);
  await expect.element(page.getByText('Esta live está transmitindo em outra sessão.', { exact: false })).toBeVisible();
  navigator.maybePop();
  await answer('Sair da live');
  await expect.poll(atHome).toBe(true);
  expect(live.count('POST', '/lives/:id/end')).toBe(0);
});

test('sheets and warnings close with their live', async () => {
  await host();
  show();
  // Names match by substring unless `exact` is set, so a longer name that contains "Mais" would
  // match as well.
  await userEvent.click(page.getByRole('button', { name: 'Mais', exact: true }));
  await expect.element(page.getByRole('dialog')).toBeVisible();
  const rest = { safety: { restWarning: true, warningId: 'w1', message: 'Descanse um pouco.' } };
  live.socket.say({ type: 'room', ...rest });
  await expect.element(page.getByText('Descanse um pouco.')).toBeVisible();
  // The four routes are the home page, the live, the sheet and the warning on top of it.
  expect(navigator.routes).toHaveLength(4);

  await userEvent.click(page.getByRole('button', { name: 'Entendi' }));
  // Repeats the warning with the same `warningId`. It must not open again, so three routes remain:
  // home, live and sheet.
  live.socket.say({ type: 'room', ...rest });
  await settle();
  expect(navigator.routes).toHaveLength(3);

  live.socket.say({ type: 'room', live: { status: 'ended' } });
  await expect.poll(() => navigator.routes.map(({ name }) => name)).toEqual(['/', '/live/sala']);
});

test('one tap hides the controls, a quick second tap sends a like instead', async () => {
  await live.watch();
  show();
  const hide = page.getByRole('button', { name: 'Ocultar controles da live' });
  // `detail` is the browser's click count, 1 for a first click and 2 for the second of a double
  // click. Dispatching by hand makes the two taps follow each other without any delay, however
  // slow the machine is.
  const tap = (detail: number) => hide.element().dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
  await expect.element(hide).toBeVisible();
  tap(1);
  tap(2);
  // The count of 1 shows that the pair of taps makes a single like. The controls are still there
  // afterwards, so the first tap must not have hidden them.
  await expect.poll(() => live.backend.sent('POST', '/lives/:id/likes')[0]?.body?.count).toBe(1);
  await expect.element(closeButton).toBeVisible();
  tap(1);
  await expect.element(page.getByRole('button', { name: 'Mostrar controles da live' })).toBeVisible();
  // Hidden controls stay in the document under an `inert` ancestor, so neither a tap nor the
  // keyboard can reach them. A check for absence would fail here.
  expect(closeButton.element().closest('[inert]')).not.toBeNull();
});

test.each(['alone', 'in a duo'])(
  'a muted host %s sees a notice, even without controls, and a tap on it unmutes',
  async (scene) => {
    await host();
    // Comes after `host()`, so that the partner joins a live that is already running.
    if (scene === 'in a duo') live.joinDuo({ id: 'par', host: person('eva', 'Eva') });
    show();
    live.controller.media.toggleMicrophone();
    // The position counts from the top left corner of the area, so the tap lands near the left
    // edge instead of the centre, the default.
    await userEvent.click(page.getByRole('button', { name: 'Ocultar controles da live' }), {
      position: { x: 9, y: 400 },
    });
    await expect.element(page.getByRole('button', { name: 'Mostrar controles da live' })).toBeVisible();
    await page.getByRole('button', { name: 'Microfone desligado Ligar' }).click();
    await expect.element(page.getByText('Microfone desligado')).not.toBeInTheDocument();
    expect(live.controller.media.microphoneEnabled).toBe(true);
  },
);

test('a double tap while typing only closes the keyboard', async () => {
  await live.watch();
  show();
  await userEvent.click(page.getByRole('textbox'));
  const area = page.getByRole('button', { name: 'Ocultar controles da live' }).element();
  for (const detail of [1, 2]) area.dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
  expect(document.activeElement?.tagName).not.toBe('TEXTAREA');
  // Leaves time for a delayed reaction to the taps. Without the pause, the two checks below would
  // pass even if the controls were about to hide or a like about to be sent.
  await new Promise((resolve) => setTimeout(resolve, 400));
  await expect.element(page.getByRole('button', { name: 'Ocultar controles da live' })).toBeInTheDocument();
  expect(live.count('POST', '/lives/:id/likes')).toBe(0);
});

test('a double tap beside the seats of an audio room sends a like, but while typing only closes the keyboard', async () => {
  live.live = { source: 'audio' };
  await live.watch();
  show();
  const seats = page.getByTestId('audio-stage-1');
  await userEvent.click(page.getByRole('textbox'));
  // Five pixels from the corner of the stage, so the double tap lands beside the seats and not on
  // one.
  await userEvent.dblClick(seats, { position: { x: 5, y: 5 } });
  expect([document.activeElement?.tagName, live.controller.likeSending.pending]).toEqual(['BODY', 0]);
  // Separates the two double taps, which could otherwise count as one series of clicks.
  await new Promise((resolve) => setTimeout(resolve, 400));
  await userEvent.dblClick(seats, { position: { x: 5, y: 5 } });
  expect(live.controller.likeSending.pending).toBe(1);
});

test('opening another live silences the first one', async () => {
  await live.watch();
  show();
  await expect.element(closeButton).toBeVisible();
  void navigator.open('/live/outra');
  await expect.poll(() => live.controller.closed).toBe(true);
  // The page of a viewer is replaced instead of covered: '/live/sala' is gone from the stack, and
  // its controller is closed.
  expect(navigator.routes.map(({ name }) => name)).toEqual(['/', '/live/outra']);
});

test("opening another live doesn't end the live of its host", async () => {
  await host();
  show();
  // Counts by selector because a covered page stays in the document, and a search by role could
  // pass over it.
  const pages = () => document.querySelectorAll('[aria-label="Ocultar controles da live"]').length;
  await expect.poll(pages).toBe(1);
  void navigator.open('/live/outra');
  await expect.poll(pages).toBe(2);
  // `closed` is false from the start, so the test has to allow time in which the first live could
  // be closed.
  await settle();
  expect(live.controller.closed).toBe(false);
  expect(navigator.routes.map(({ name }) => name)).toEqual(['/', '/live/sala', '/live/outra']);
});

test('calls can take microphone and sound from a live while it is open', async () => {
  // Works without `live.watch()`, because the page registers the release for a controller that it
  // creates itself too.
  show();
  await vi.waitFor(() => expect(letGo).toBeDefined());
  navigator.pop();
  await vi.waitFor(() => expect(letGo).toBeUndefined());
});

// The rows are built when the file loads, before `beforeEach` has created `live`. They therefore
// hold functions that read it later.
test.each([
  { who: 'the viewer of a picture', source: 'camera', enter: () => live.watch() },
  { who: 'a listener', source: 'audio', enter: () => live.watch() },
  { who: 'a host who hears guests', source: 'audio', enter: host },
  {
    who: 'a host beside a partner',
    source: 'camera',
    enter: async () => {
      await host();
      live.joinDuo({ id: 'par', host: person('eva', 'Eva') });
    },
  },
])('after a call, $who is offered the sound of the live again', async ({ source, enter }) => {
  // Set before `enter`, as joining loads the live and the kind of room follows from `source`.
  live.live = { source };
  await enter();
  show();
  await vi.waitFor(() => expect(letGo).toBeDefined());
  // Does what a starting call does: the page passes it on to `muteForPrivateCall`, with false for
  // a call without video.
  await letGo!(false);
  const sound = page.getByRole('button', { name: 'Ativar som', exact: true });
  await userEvent.click(sound);
  await expect.element(sound).not.toBeInTheDocument();
});

test('a seat can be requested only while the audio room is connected', async () => {
  live.live = { source: 'audio' };
  await live.watch();
  show();
  const request = page.getByRole('button', { name: 'Pedir para falar' });
  await expect.element(request).toBeEnabled();
  const joining = Promise.withResolvers<object>();
  // Replaces the answer after the first join has succeeded. Only the join sent by `reconnect`
  // hangs, which holds the room in its connecting state for the check.
  live.backend.on('POST', '/lives/:id/join', () => joining.promise);
  void live.controller.reconnect();
  await expect.element(request).toBeDisabled();
});

test('a muted viewer reads until when, and a removed viewer reads why', async () => {
  await live.watch();
  show();
  const muted = page.getByText(/Chat silenciado até \d\d:\d\d/);
  // Ends 800 ms from now, so the notice must first appear and then vanish without another message
  // from the server.
  live.socket.say({ type: 'room', moderation: { mutedUntil: new Date(Date.now() + 800).toISOString() } });
  await expect.element(muted).toBeVisible();
  await expect.element(muted).not.toBeInTheDocument();

  const reason = 'A moderação removeu você desta live.';
  live.backend.on('GET', '/lives/:id/events', () => {
    throw live.backend.refuse(403, 'LIVE_REMOVED', reason);
  });
  // Makes the page fetch the events again, which now meets the refusal set above. The page then
  // shows `EndedSummary` in place of the room.
  live.socket.say({ type: 'resync' });
  await expect.element(page.getByRole('heading', { name: 'Você não está mais nesta live' })).toBeVisible();
  await expect.element(page.getByText(reason)).toBeVisible();
});

test('on a phone in landscape, the pictures of a duo stay large when the controls are moved above them', async () => {
  await page.viewport(844, 390);
  await live.watch();
  live.joinDuo({ id: 'par', host: person('eva', 'Eva') });
  show();
  // The button that hides the controls covers the stage, so its height stands for that of the
  // pictures. They must keep more than 150 of the screen's 390 pixels.
  const height = () => page.getByRole('button', { name: 'Ocultar controles da live' }).element().clientHeight;
  const dock = page.getByRole('button', { name: 'Controles', exact: true });
  await expect.element(dock).toBeVisible();
  const before = dock.element().getBoundingClientRect().top;
  (dock.element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowUp}');
  await expect.poll(() => dock.element().getBoundingClientRect().top).toBeLessThan(before);
  expect(height()).toBeGreaterThan(150);
});

test.each([
  { source: 'camera', width: 390, height: 844 },
  { source: 'audio', width: 390, height: 844 },
  { source: 'audio', width: 844, height: 390 },
  { source: 'audio', width: 1280, height: 800 },
])('a chest can be opened in a live of $source on a screen of $width × $height', async (shape) => {
  await page.viewport(shape.width, shape.height);
  live.live = { source: shape.source };
  const fromNow = (seconds: number) => new Date(Date.now() + seconds * 1_000).toISOString();
  // The chest started 9 seconds ago, opens in 81 and expires in 141. That is 90 seconds of waiting
  // and 60 to open it, so it is still waiting when the button is tapped.
  const chest = { id: 'b', status: 'waiting', startsAt: fromNow(-9), opensAt: fromNow(81), expiresAt: fromNow(141) };
  live.backend.on('GET', '/lives/:id/special-chests', () => ({ serverTime: fromNow(0), chest }));
  await live.watch();
  show();
  await userEvent.click(page.getByRole('button', { name: /^Baú especial/ }));
  await expect.element(page.getByRole('dialog', { name: 'Baú especial' })).toBeVisible();
});

test('on a phone in landscape, the chat field is visible above the keyboard', async () => {
  await page.viewport(844, 340);
  await live.watch();
  show();
  const field = page.getByRole('textbox');
  await expect.element(field).toBeVisible();
  // Scripts read the notifier and styles read the property, so both have to be set for the page to
  // believe in a keyboard. With 200 of 340 pixels covered, the field has to end above 140.
  keyboardInset.value = 200;
  document.documentElement.style.setProperty('--keyboard-inset', '200px');
  await expect.poll(() => field.element().getBoundingClientRect().bottom).toBeLessThan(140);
  // The notifier belongs to a module and outlives the page. `afterEach` resets the CSS property
  // but not this value.
  keyboardInset.value = 0;
});

test('in a duo on a phone, a muted host sees who gave a gift above the notice', async () => {
  await page.viewport(320, 568);
  await host();
  live.joinDuo({ id: 'par', host: person('eva', 'Eva') });
  show();
  live.controller.media.toggleMicrophone();
  const gift = { name: 'Rosa', quantity: 1 };
  const given = { id: '105', type: 'gift', createdAt: new Date().toISOString(), gift, user: person('rui', 'Rui') };
  live.controller.giftPlayback.observe(new LiveMessage(given), true);
  const [sender, notice] = [
    page.getByRole('img', { name: 'Rui enviou Rosa ×1' }),
    page.getByText('Microfone desligado'),
  ];
  await expect.element(sender).toBeVisible();
  // Positive when the picture of the sender ends above the notice: a bottom at 300 and a top at
  // 320 give 20, while an overlap gives a negative number.
  const gap = () => notice.element().getBoundingClientRect().top - sender.element().getBoundingClientRect().bottom;
  await expect.poll(gap).toBeGreaterThan(0);
});

test.each([
  { scene: 'a live', width: 1200 },
  { scene: 'a duo', width: 1200 },
  { scene: 'a duo', width: 390 },
  { scene: 'an audio room', width: 390 },
])(
  'a full-screen gift in $scene at $width pixels is below its sender, and the keyboard leaves its height',
  async ({ scene, width }) => {
    await page.viewport(width, 800);
    const size = { width: 8, height: 8 };
    const picture = await colouredPicture(8, 8, '#f00d');
    // Two frames of 4 seconds each make a film of 8 seconds, which leaves time to measure it while
    // it plays.
    const file = webpFile({ ...size, frames: [1, 2].map(() => ({ ...size, duration: 4_000, picture })) });
    // Builds a new `Response` for each call, because the body of a response can be read only once.
    vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response(file));
    live.live = { source: scene === 'an audio room' ? 'audio' : 'camera' };
    await live.watch();
    if (scene === 'a duo') live.joinDuo({ id: 'par', host: person('eva', 'Eva') });
    show();
    await expect
      .element(page.getByRole('button', { name: /(Ocultar controles da|Sair da) live/ }).first())
      .toBeVisible();
    const animation = { format: 'webp', url: `/api/v1/gift-assets/${'a'.repeat(64)}` };
    const gift = { name: 'Palácio', quantity: 1, animation, presentation: { layout: 'live_fullscreen' } };
    const given = { id: '105', type: 'gift', createdAt: new Date().toISOString(), gift, user: person('rui', 'Rui') };
    live.controller.giftPlayback.observe(new LiveMessage(given), true);
    const sender = page.getByRole('img', { name: 'Rui enviou Palácio ×1' });
    await expect.element(sender, { timeout: 12_000 }).toBeVisible();
    document.documentElement.style.setProperty('--keyboard-inset', '300px');
    // Finds the film by its height, 800, which is that of the viewport. If the keyboard's 300
    // pixels were taken off, no canvas would match and the poll would fail.
    const film = () => [...document.querySelectorAll('canvas')].find(({ clientHeight }) => clientHeight === 800);
    await expect.poll(film).toBeDefined();
    // The sender comes later in the document than the film, so it is painted above it where
    // nothing else sets the order.
    expect(film()!.compareDocumentPosition(sender.element())).toBe(Node.DOCUMENT_POSITION_FOLLOWING);
    if (width < 1000) return;
    // It covers the buttons below the stage.
    document.documentElement.style.removeProperty('--keyboard-inset');
    const { x, y } = page.getByRole('button', { name: 'Segurança da live' }).element().getBoundingClientRect();
    // `elementFromPoint` skips elements that ignore the pointer. With this set, the film is
    // returned exactly when it is the topmost element over the button.
    film()!.style.pointerEvents = 'auto';
    expect(document.elementFromPoint(x + 20, y + 20)).toBe(film());
  },
);
