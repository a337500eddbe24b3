/*
 * Checks that lives, audio rooms and calls recover when an imitated iPhone interrupts them. Each
 * simulated camera has a colour and each microphone a tone, so a journey can tell which device
 * reaches which page, and 'dark' stands for no picture. Control goes through `window.iphone`,
 * which the imitation puts into the page, and every interruption is followed by a check on the
 * receiving side.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { journey, phone, type World } from './harness.ts';
import { goLive } from './live_steps.ts';
import { allArriving, arrives, hears } from './seen_and_heard.ts';

/**
 * The empty options object is enough to switch the imitation on.
 */
const iphone = { ...phone, iphone: {} };

/** The last match is in the open sheet, if there is one. */
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).last().click();

/** Starts a live on an iPhone, which sends green and a low tone. */
async function begin(world: World): Promise<{ host: Page; room: string }> {
  const host = await world.member('kenji', '/transmitir', iphone);
  await goLive(host, 'Na varanda');
  return { host, room: new URL(host.url()).pathname };
}

journey(
  'a host on an iPhone is seen and heard again after using another app, and after a phone call',
  async (world) => {
    const { host, room } = await begin(world);
    const viewer = await world.member('luna', room);
    await arrives(viewer, 'green', 'low');
    await host.evaluate(() => window.iphone.leave());
    // In another app, only the picture stops; the microphone goes on sending.
    await arrives(viewer, 'dark', 'low');
    await host.evaluate(() => window.iphone.comeBack());
    await arrives(viewer, 'green', 'low');
    await host.evaluate(() => window.iphone.takePhoneCall());
    await arrives(viewer, 'dark');
    await host.evaluate(() => window.iphone.hangUp());
    await arrives(viewer, 'green', 'low');
  },
);

journey('a viewer on an iPhone sees and hears the live again after a phone call', async (world) => {
  const { room } = await begin(world);
  const viewer = await world.member('luna', room, iphone);
  await arrives(viewer, 'green', 'low');
  await viewer.evaluate(() => window.iphone.takePhoneCall());
  await viewer.evaluate(() => window.iphone.hangUp());
  // After the call, the imitated audio contexts stay suspended until the page resumes them. The
  // tap gives the page a user's touch in which to do so.
  await press(viewer, 'Curtir');
  await arrives(viewer, 'green', 'low');
});

journey('an iPhone in low power mode shows a live that takes long to open', async (world) => {
  await begin(world);
  // Starts outside the live, so that it is opened by a tap in the app. Opening its address
  // directly would involve no touch that could expire.
  const viewer = await world.member('luna', '/perfil', { ...phone, iphone: { lowPowerMode: true } });
  await press(viewer, 'Ao vivo');
  // By then, the touch that opens the live no longer counts.
  await world.dev('/delay', { path: '/lives/:id/join', milliseconds: 6_000 });
  await press(viewer, /Na varanda/);
  await arrives(viewer, 'green', 'low');
});

journey('an audio room hears a speaker whose iPhone shows another app', async (world) => {
  const speaker = await world.member('felipe', '/transmitir', iphone);
  await press(speaker, /^Sala de áudio/);
  await speaker.getByLabel('Título da sala').fill('Vozes');
  await press(speaker, 'Abrir sala de áudio');
  await speaker.getByRole('listitem', { name: 'Felipe Cardoso, Falando' }).waitFor();
  const listener = await world.member('luna', new URL(speaker.url()).pathname);
  await expect.poll(() => hears(listener), { timeout: 20_000 }).toEqual(['low']);
  await speaker.evaluate(() => window.iphone.leave());
  // Gives a possible interruption time to take effect. Without the pause, the tone from before
  // would satisfy the check at once.
  await listener.waitForTimeout(1_000);
  expect(await hears(listener)).toEqual(['low']);
});

journey('a host on an iPhone takes a private video call and a phone call, and resumes the live', async (world) => {
  const { host, room } = await begin(world);
  await press(host, 'Mais');
  // Switches the live from the front camera, which is green, to the back one, which is blue. The
  // viewer's colour then shows which camera the live uses.
  await press(host, /^Alternar câmera/);
  await press(host, 'Fechar controles');
  // The caller gets red and a high tone, so that neither side's media can be mistaken for the
  // other's.
  const [viewer, caller] = await Promise.all([
    world.member('luna', room),
    world.member('ana', '/mensagens', { ...phone, devices: { cameras: ['red'], microphones: ['high'] } }),
  ]);
  await arrives(viewer, 'blue', 'low');

  await press(caller, /^Kenji Watanabe/);
  await press(caller, 'Chamada de vídeo');
  await press(host, 'Atender');
  // The call starts with the front camera, although the live was using the back one.
  await arrives(caller, 'green', 'low');
  await arrives(viewer, 'dark');
  // Records what reaches the viewer during all of these steps, not just at their end, so that even
  // a brief glimpse of the private call would be noticed.
  const seenByViewer = await allArriving(viewer, async () => {
    await press(host, 'Alternar');
    await arrives(caller, 'blue', 'low');
    await host.evaluate(() => window.iphone.takePhoneCall());
    await arrives(caller, 'dark');
    await host.evaluate(() => window.iphone.hangUp());
    await arrives(caller, 'blue', 'low');
    await arrives(host, 'red', 'high');
    await press(host, 'Encerrar');
    await press(host, 'Fechar chamada');
  });
  // Only darkness may have arrived: neither the host's blue picture nor the caller's red one.
  expect([...seenByViewer]).toEqual(['dark']);
  // For half a second after a call, taps are ignored.
  await host.waitForTimeout(600);
  // The live comes back with microphone and camera off, and the host must turn on both before the
  // viewer sees and hears anything.
  await press(host, 'Microfone desligado Ligar');
  await press(host, 'Câmera desligada Ligar');
  await arrives(viewer, 'blue', 'low');
});
