/*
 * Checks which picture and sound reach the other participants while a host or guest switches
 * devices, loses the connection or takes a call. The fake cameras and microphones are told apart
 * by colour and tone, so a list such as red and low says which devices are being received. The
 * journeys change something on one page and then poll what arrives on another. They share the
 * option that runs them over LiveKit, and the first two also share the way a live begins.
 */
import { randomUUID } from 'node:crypto';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { desktop, journey, phone, type World } from './harness.ts';
import { hears, sees } from './seen_and_heard.ts';

const overLiveKit = { overLiveKit: true };

/** The colour and tones that a page receives. */
const arriving = async (page: Page) => [await sees(page), ...(await hears(page))];

/**
 * The colour comes first and the tones follow: a red picture with the low tone gives ['red',
 * 'low']. The lists must be equal, so an additional tone fails as much as a missing one.
 */
async function arrives(page: Page, ...expected: string[]): Promise<void> {
  await expect.poll(() => arriving(page), { timeout: 20_000 }).toEqual(expected);
}

/** Also checks that nothing else arrives shortly afterwards, such as sound after its video. */
async function onlyArrives(page: Page, ...expected: string[]): Promise<void> {
  // Polling stops at the first match. With ['red'] expected, it would succeed while a sound is
  // still on its way, so the second look a second later is what proves the silence.
  await arrives(page, ...expected);
  await page.waitForTimeout(1_000);
  expect(await arriving(page)).toEqual(expected);
}

/** The last match is in the open sheet, if there is one. */
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last().click();

/** Starts a live with a viewer. The host has two cameras and two microphones. */
async function begin(world: World, { silent = false } = {}): Promise<{ host: Page; viewer: Page }> {
  const host = await world.member('kenji', '/transmitir', {
    ...phone,
    devices: { cameras: ['red', 'green'], microphones: ['low', 'high'] },
  });
  await press(host, /^Câmera/);
  await host.getByLabel('Título da transmissão').fill('Som e imagem');
  // Pressed before the live starts, so that the microphone is already off when the first viewer
  // joins.
  if (silent) await press(host, 'Silenciar microfone');
  await press(host, 'Começar minha live');
  await host.getByRole('button', { name: 'Encerrar transmissão' }).first().waitFor();
  // The viewer opens the path that the host's page has by now, which is why it is read only after
  // the button for ending the live has appeared.
  return { host, viewer: await world.member('luna', new URL(host.url()).pathname) };
}

journey(
  'viewers only see and hear what the host has switched on',
  async (world) => {
    const { host, viewer } = await begin(world, { silent: true });
    await onlyArrives(viewer, 'red');
    await press(host, 'Mais');
    await press(host, /^Microfone/);
    await arrives(viewer, 'red', 'low');
    // Each press toggles the camera, starting from on. The second round shows that switching it
    // back on works repeatedly, and the tone must stay throughout.
    for (const picture of ['dark', 'red', 'dark', 'red']) {
      await press(host, /^Vídeo/);
      await arrives(viewer, picture, 'low');
    }
    // The low microphone was in use. Once it is gone, the live has to go on with the other one,
    // which the viewer recognises by the high tone.
    await host.evaluate(() => window.pullOut('audio'));
    await arrives(viewer, 'red', 'high');
    await press(host, /^Alternar câmera/);
    await arrives(viewer, 'green', 'high');
    await ring(world, 'ana', 'Kenji');
    await press(host, 'Atender');
    // Answering the call must stop both the picture and the sound of the live. The list has no
    // tone, so the microphone may not come through either.
    await onlyArrives(viewer, 'dark');
  },
  overLiveKit,
);

journey(
  'a live continues when the host cancels leaving, and after a lost connection',
  async (world) => {
    const { host, viewer } = await begin(world);
    await arrives(viewer, 'red', 'low');
    // Listening begins before the reload, so that the dialog can't be missed. The reload runs in a
    // timer, which lets `evaluate` return before the dialog blocks the page.
    const question = host.waitForEvent('dialog');
    await host.evaluate(() => void setTimeout(() => location.reload()));
    await (await question).dismiss();
    await press(host, 'Mais');
    // A camera change that reaches the viewer proves that the page still controls the live after
    // the dismissed dialog.
    await press(host, /^Alternar câmera/);
    await arrives(viewer, 'green', 'low');

    const { user } = await world.dev('/act-as', { person: 'kenji@orvik.test' });
    const { id } = user as { id: string };
    world.media.cut(id);
    await host.getByText('Restabelecendo conexão…').waitFor();
    // Switched off while the host is cut off. After the reconnection only the green picture may
    // arrive, so this choice has to survive publishing the tracks again.
    await press(host, /^Microfone/);
    // Waits until the server has removed the host, so that all tracks must be published again.
    await expect.poll(() => world.media.find(id), { timeout: 20_000 }).toBeUndefined();
    await arrives(viewer, 'dark');
    await viewer.getByText('Restabelecendo conexão…').waitFor();
    world.media.mend(id);
    await onlyArrives(viewer, 'green');
    await press(host, /^Alternar câmera/);
    await press(host, /^Microfone/);
    // Both switches work again after the reconnection, and the microphone returns with the same
    // tone as before.
    await arrives(viewer, 'red', 'low');
  },
  overLiveKit,
);

journey(
  'an audio room hears guests with a seat and an open microphone only',
  async (world) => {
    const host = await world.member('felipe', '/transmitir', {
      ...desktop,
      devices: { cameras: [], microphones: ['low'] },
    });
    await press(host, /^Sala de áudio/);
    await host.getByLabel('Título da sala').fill('Vozes');
    await press(host, 'Abrir sala de áudio');
    await host.getByRole('listitem', { name: 'Felipe Cardoso, Falando' }).waitFor();
    const room = new URL(host.url()).pathname;
    // The guest's microphone has another tone than the host's, so the listener's list tells who is
    // heard: low for the host, high for the guest.
    const [guest, listener] = await Promise.all([
      world.member('ana', room, { ...phone, devices: { cameras: [], microphones: ['high'] } }),
      world.member('luna', room),
    ]);
    const heard = (page: Page, ...tones: string[]) =>
      expect.poll(() => hears(page), { timeout: 20_000 }).toEqual(tones);
    await heard(listener, 'low');
    await press(guest, 'Pedir para falar');
    await press(host, 'Participantes e solicitações');
    await press(host, 'Aceitar: Ana Beatriz');
    await heard(listener, 'low', 'high');
    // Host and guest each hear only the other one. Their own tone in the list would mean that
    // their sound comes back to them.
    await heard(host, 'high');
    await heard(guest, 'low');
    // Switching the microphone off keeps the seat, so the guest can switch it on again without
    // another request. Leaving the seat, further down, ends that, but the guest still hears the
    // host.
    await press(guest, 'Desligar microfone');
    await heard(listener, 'low');
    await press(guest, 'Ligar microfone');
    await heard(listener, 'low', 'high');
    await press(guest, 'Sair do microfone');
    await heard(listener, 'low');
    await heard(guest, 'low');
  },
  overLiveKit,
);

/** Starts a video call from another device. */
async function ring(world: World, caller: string, callee: string): Promise<void> {
  // The caller has no page here. The token of the assumed person is enough to place the call
  // through the API.
  const { accessToken } = await world.dev('/act-as', { person: `${caller}@orvik.test` });
  const ask = async (path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${accessToken}`, 'Content-Type': 'application/json' };
    // Without a body this is undefined, and spreading it below adds nothing, so the request
    // remains a GET.
    const init = body && { method: 'POST', body: JSON.stringify(body) };
    return (await fetch(`${world.address}/api/v1/chat/${path}`, { headers, ...init })).json();
  };
  const { conversations } = await ask('conversations');
  // The two people must already have a conversation. Otherwise nothing is found and the
  // destructuring throws.
  const { id: conversationId } = conversations.find(({ user }: { user: { displayName: string } }) =>
    user.displayName.startsWith(callee),
  );
  await ask('calls', { conversationId, kind: 'video', clientCallId: randomUUID() });
}
