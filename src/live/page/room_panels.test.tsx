/*
 * Runs the real header, control panel, battle dock and summary in a browser against a `FakeLive`.
 * `enter` builds the live, renders a navigator whose page is `Page`, and fills the shared `root`,
 * `live` and `livePage`; the tests then press buttons or let the socket speak. So `enter` has to
 * be awaited before a test touches any of the three.
 */
import { useState } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import type { JsonMap } from '../../data/json.ts';
import { AppScope, type AppScopes } from '../../scopes.tsx';
import { FakeLive, person } from '../../testing/fake_live.ts';
import { NavigatorView, PageNavigator, useNavigator, useRoute } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { DockButtons } from './controls/dock_buttons.tsx';
import { EndedSummary } from './ended/ended_summary.tsx';
import { SoloHeader } from './header/phone_header.tsx';
import { LiveRoomPage } from './live_room_page.ts';

let root: Root;
let live: FakeLive;
let livePage: LiveRoomPage;

// Unmounts before disposing, so that no component still listens to a controller that is gone.
// Emptying the body keeps role and text queries of the next test from finding leftovers.
afterEach(() => {
  root.unmount();
  live.controller.dispose();
  document.body.replaceChildren();
});

function Page() {
  const navigator = useNavigator();
  const route = useRoute();
  // The initializer runs once per mount, so redraws keep the same page object and its state.
  const [own] = useState(() => new LiveRoomPage(live.controller, navigator, route));
  // Hands the page to the tests, which call its actions directly instead of looking for the
  // button.
  livePage = own;
  const ended = useSelect(live.controller, (controller) => controller.phase === 'ended');
  return ended ? <EndedSummary page={own} /> : <SoloHeader page={own} />;
}

/** Renders the header of a live, or its summary once it has ended. */
async function enter(details: JsonMap = {}, { hosting = false } = {}): Promise<void> {
  live = new FakeLive();
  live.live = details;
  // Every route name leads to the same `Page`, and without a transition.
  const navigator = new PageNavigator({ generate: (name) => ({ name, transition: 'none', render: () => <Page /> }) });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  // Only the session is provided; the cast hides that the other scopes are absent. A component
  // that reads another one here gets undefined.
  root.render(
    <AppScope value={{ session: live.backend.session() } as AppScopes}>
      <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
    </AppScope>,
  );
  await live.watch();
  // The role is set by hand after joining, so the notification is needed for `useSelect` readers
  // to see it.
  live.controller.isHosting = hosting;
  live.controller.notify();
}

test.each([
  {
    who: 'a viewer',
    room: {},
    offers: ['Áudio da live', 'Carteira', 'Doadores desta sala', 'Denunciar e acompanhar'],
  },
  {
    who: 'the host of a camera live',
    room: {},
    hosting: true,
    offers: [
      ...['Microfone', 'Vídeo', 'Alternar câmera', 'Efeitos', 'Som dos presentes', 'Batalha PK', 'Ganhos'],
      ...['Doadores desta sala', 'Moderação da sala'],
    ],
  },
  {
    who: 'a host who sends from elsewhere',
    room: {},
    hosting: true,
    elsewhere: true,
    offers: ['Som dos presentes', 'Batalha PK', 'Ganhos', 'Doadores desta sala', 'Moderação da sala'],
  },
  {
    who: 'the host of a game live',
    room: { source: 'mobile_screen' },
    hosting: true,
    offers: ['Microfone', 'Som dos presentes', 'Batalha PK', 'Ganhos', 'Doadores desta sala', 'Moderação da sala'],
  },
  {
    who: 'the host of an audio room',
    room: { source: 'audio' },
    hosting: true,
    offers: ['Microfone', 'Som dos presentes', 'Ganhos', 'Doadores desta sala', 'Moderação da sala'],
  },
])('the control panel of $who', async ({ room: details, hosting, elsewhere, offers }) => {
  await enter(details, { hosting });
  // Changed before the panel opens, so that its first render already finds no peer.
  if (elsewhere) live.controller.peerId = undefined;
  livePage.actions.openMore();
  await expect.element(page.getByRole('heading', { name: 'Controles da live' })).toBeVisible();
  // The dialog's first button isn't among the offers and is skipped.
  const buttons = [...document.querySelectorAll('[role=dialog] button')].slice(1);
  // A switch has its state after its name, so "Microfone" followed by "Ligado" is cut to
  // "Microfone". A button that matches no offer keeps its whole text, which makes the comparison
  // fail and shows what was unexpected. The order counts too.
  const names = buttons.map(
    (button) => offers.find((name) => button.textContent.startsWith(name)) ?? button.textContent,
  );
  expect(names).toEqual(offers);
});

test.each([
  { who: 'a viewer', offers: ['Áudio', 'Carteira'] },
  {
    who: 'a host in a duo',
    hosting: true,
    offers: ['Microfone', 'Vídeo', 'Som do oponente', 'Alternar câmera', 'Batalha PK', 'Ganhos'],
  },
])('the dock of a battle has the buttons of $who', async ({ hosting, offers }) => {
  await enter({}, { hosting });
  live.joinDuo({ id: 'par' });
  const place = document.body.appendChild(document.createElement('div'));
  const dock = createRoot(place);
  // The dock has a root of its own, which `afterEach` doesn't know.
  onTestFinished(() => dock.unmount());
  dock.render(<DockButtons page={livePage} />);
  // Polls because React draws after `render` has returned. The dock's buttons are direct children
  // of `place`, and their labels are compared in order.
  await expect.poll(() => [...place.children].map((button) => button.ariaLabel)).toEqual(offers);
});

test('a switch leaves the panel open and shows its new state, the wallet replaces the panel', async () => {
  await enter({}, { hosting: true });
  livePage.actions.openMore();
  await page.getByRole('button', { name: 'Microfone Ligado' }).click();
  await expect.element(page.getByRole('button', { name: 'Microfone Desligado', pressed: false })).toBeVisible();

  await page.getByRole('button', { name: 'Ganhos' }).click();
  await expect.element(page.getByRole('heading', { name: 'Seu momento, reconhecido.' })).toBeVisible();
  await expect.element(page.getByRole('heading', { name: 'Controles da live' })).not.toBeInTheDocument();
});

test('an ended live tells its host the reason, and the time limit of the demonstration before inactivity', async () => {
  await enter({}, { hosting: true });
  // One message carries both reasons, and the text expected below is that of the time limit.
  live.socket.say({
    type: 'room',
    live: { status: 'ended', endReason: 'demo_time_limit' },
    safety: { endedReason: 'inactivity' },
  });
  await expect
    .element(page.getByText('A demonstração foi encerrada ao atingir o limite de transmissão.'))
    .toBeVisible();
  await expect.element(page.getByText('Tempo ao vivo')).toBeVisible();
});

test('a viewer of an ended live is offered other lives', async () => {
  await enter();
  const entry = (id: string) => ({ id, title: 'Oi', host: person(id) });
  // Registered before the end is told, so that the summary finds it when it asks. The list also
  // names "sala", which must not be offered.
  live.backend.on('GET', '/lives', () => ({ lives: [entry('sala'), entry('outra')] }));
  live.socket.say({ type: 'room', live: { status: 'ended' } });
  await expect.element(page.getByRole('heading', { name: 'Live encerrada' })).toHaveFocus();
  // Waiting for "outra" first proves that the list has arrived; otherwise the absence of "sala"
  // could pass merely because nothing was loaded yet.
  await expect.element(page.getByRole('button', { name: /^Live de .*outra/ })).toBeVisible();
  await expect.element(page.getByRole('button', { name: /^Live de .*sala/ })).not.toBeInTheDocument();
  await expect.element(page.getByText('Tempo ao vivo')).not.toBeInTheDocument();
});

/**
 * Locators search anew at each use, so they can be shared before anything is rendered.
 */
const follow = page.getByRole('button', { name: '+ Seguir' });
const unfollow = page.getByRole('button', { name: 'Seguindo' });

test('the follow button is busy until there is a response, and a refusal shows its reason', async () => {
  await enter();
  // Taken from the front, one per request: first the refusal, then the success.
  const responses = [live.backend.refuse(409, 'BUSY', 'Tente mais tarde.'), { hostFollowing: true }];
  let respond = () => {};
  live.backend.on('POST', '/lives/:id/follow', async () => {
    // Holds each request open until the test calls `respond`, which leaves time to see the busy
    // button.
    await new Promise<void>((resolve) => {
      respond = resolve;
    });
    const next = responses.shift()!;
    // Only the refusal has a `status`; it is thrown, the other is returned as the response.
    if ('status' in next) throw next;
    return next;
  });

  await follow.click();
  await expect.element(follow).toBeDisabled();
  respond();
  await expect.element(page.getByText('Tente mais tarde.')).toBeVisible();
  await expect.element(follow).toBeEnabled();

  await follow.click();
  // `respond` must belong to the second request by now; calling the first one's again would
  // release nothing.
  await expect.poll(() => live.count('POST', '/lives/:id/follow')).toBe(2);
  respond();
  await expect.element(unfollow).toBeEnabled();
});
