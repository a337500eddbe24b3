/*
 * Moves a video call back and forth between two devices of one member and checks what the other
 * person receives. Every device has its own camera colour and microphone pitch, so 'red' and 'low'
 * mean the phone, 'blue' and 'middle' the laptop. 'dark' without a pitch means that neither
 * picture nor sound arrives.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { desktop, journey } from './harness.ts';
import { Network } from './network.ts';
import { allArriving, arrives } from './seen_and_heard.ts';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

journey('a call that moves to another device keeps its microphone and camera off', async (world) => {
  const [phone, laptop, kenji] = await Promise.all([
    world.member('ana', '/mensagens', { ...desktop, devices: { cameras: ['red'], microphones: ['low'] } }),
    world.member('ana', '/perfil', { ...desktop, devices: { cameras: ['blue'], microphones: ['middle'] } }),
    world.member('kenji', '/suporte', { ...desktop, devices: { cameras: ['green'], microphones: ['high'] } }),
  ]);
  const network = await Network.of(phone);
  /** What reaches Kenji while Ana continues the call on this device. */
  const arrivingWhileMoving = (page: Page) =>
    allArriving(kenji, async () => {
      await press(page, 'Retomar chamada');
      await arrives(page, 'green', 'high');
      // Goes on collecting after the call has arrived on the new device, so that a picture or
      // sound that starts late is noticed, too.
      await sleep(3_000);
    });
  await phone.getByRole('button', { name: 'Kenji Watanabe' }).first().click();
  await press(phone, 'Chamada de vídeo');
  await press(kenji, 'Atender');
  await arrives(kenji, 'red', 'low');
  await press(phone, 'Microfone');
  await press(phone, 'Câmera');
  await arrives(kenji, 'dark');
  // A set with more than 'dark' would mean that the laptop's camera or microphone was on for a
  // moment during the move.
  expect(await arrivingWhileMoving(laptop)).toEqual(new Set(['dark']));

  // What is on stays on.
  await press(laptop, 'Ativar áudio');
  await arrives(kenji, 'dark', 'middle');
  await press(phone, 'Retomar chamada');
  await arrives(kenji, 'dark', 'low');

  // The other device can't know what is switched off without a network.
  await network.cut();
  await press(phone, 'Microfone');
  await arrives(kenji, 'dark');
  // The microphone was on until the network was cut, so this silence is not left over from the
  // earlier switch-off.
  expect(await arrivingWhileMoving(laptop)).toEqual(new Set(['dark']));
});
