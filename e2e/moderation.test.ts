/*
 * Has a host remove a viewer for five minutes and checks the effect in two windows of that viewer,
 * after a reload, and once the time is over. The viewer first has to say something, because the
 * host opens the moderation choices from that message.
 */
import { desktop, journey } from './harness.ts';
import { goLive, pictureMoves, say } from './live_steps.ts';

journey('a user who is removed from a live is removed in all windows, until the time is over', async (world) => {
  const [host, ana] = await Promise.all([
    world.member('felipe', '/transmitir', desktop),
    world.member('ana', '/perfil'),
  ]);
  await goLive(host, 'Conversa na varanda');
  await ana.getByText('Ana Beatriz').first().waitFor();
  await ana.goto(new URL(host.url()).pathname);
  const second = await ana.context().newPage();
  await second.goto(ana.url());
  // Both windows must be playing before the removal, or the message in them would not show that it
  // reaches a live being watched.
  await Promise.all([ana, second].map(pictureMoves));
  await say(ana, 'Que chato');
  await host.getByRole('button', { name: 'Ana Beatriz Que chato' }).click();
  await host.getByRole('button', { name: 'Remover por 5 minutos' }).click();
  await host.getByRole('dialog').getByText('Ana Beatriz', { exact: true }).waitFor();
  await host.getByLabel('Motivo da ação').fill('Não respeitou ninguém');
  await host.getByRole('button', { name: 'Confirmar ação' }).click();
  const reason = /A moderação removeu você desta live/;
  for (const page of [ana, second]) await page.getByText(reason).waitFor();
  await ana.reload();
  await ana.getByText(reason).waitFor();

  // The live survives this jump in time, because its video keeps arriving.
  world.passTime(5 * 60_000);
  // Pressed only after the clock has moved on, so a moving picture shows that the removal has
  // ended.
  await ana.getByRole('button', { name: 'Reconectar' }).click();
  await pictureMoves(ana);
});
