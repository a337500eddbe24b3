/*
 * Sends a gift in a live while the response gets lost, reloads the page, and confirms the pending
 * gift. The host must see the gift, and the sender's balance must fall by its price once. The
 * balance is watched from before the purchase, so only this gift counts.
 */
import { expect } from 'vitest';
import { desktop, journey } from './harness.ts';
import { goLive } from './live_steps.ts';

journey('a gift whose response is lost is paid once, even after a reload, and the host sees it', async (world) => {
  const [host, ana] = await Promise.all([
    world.member('felipe', '/transmitir', desktop),
    world.member('ana', '/perfil'),
  ]);
  await goLive(host, 'Conversa na varanda');
  await ana.goto(new URL(host.url()).pathname);
  const received = world.watchDiamonds('ana');

  await ana.getByRole('button', { name: 'Presente', exact: true }).click();
  await ana.getByRole('button', { name: 'Rosa, 19 Diamantes' }).click();
  await ana.getByRole('button', { name: 'Quantidade: 1' }).click();
  await ana.getByRole('menuitem', { name: '10' }).click();
  await world.dev('/drop', { path: '/lives/:id/gifts', method: 'POST', when: 'after' });
  // Starts waiting before the gift is sent, so that a short-lived picture isn't missed; the result
  // is awaited at the end.
  const seen = host.getByRole('img', { name: 'Ana Beatriz enviou Rosa ×10' }).waitFor();
  await ana.getByRole('button', { name: 'Enviar · ◇ 190' }).dblclick();
  const confirm = ana.getByRole('button', { name: 'Confirmar envio pendente' });
  await confirm.waitFor();
  await ana.reload();
  await ana.getByRole('button', { name: 'Presente', exact: true }).click();
  await confirm.click();
  await ana.getByRole('heading', { name: 'Presentes' }).waitFor({ state: 'hidden' });
  await seen;
  // Ten roses at 19 make 190. A second payment, from the double click or the confirmation, would
  // give -380n.
  expect(received()).toBe(-190n);
});
