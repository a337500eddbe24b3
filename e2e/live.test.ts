import { expect } from 'vitest';
import { desktop, journey } from './harness.ts';
import { chatLines, goLive, heartsRise, pictureMoves, say } from './live_steps.ts';
import { openThings } from './open_things.ts';

journey('a host goes live, a viewer finds the live, and each sees what the other does', async (world) => {
  const [host, viewer] = await Promise.all([
    world.member('felipe', '/transmitir', desktop),
    world.member('ana', '/perfil'),
  ]);
  await goLive(host, 'Conversa na varanda');
  await viewer.getByRole('button', { name: 'Ao vivo', exact: true }).click();
  await viewer
    .getByRole('button', { name: /Conversa na varanda/ })
    .first()
    .click();
  await pictureMoves(viewer);
  await host.getByText('1 pessoa').waitFor();

  await say(viewer, 'Oi, Felipe!');
  await host.getByText('Oi, Felipe!').waitFor();
  await say(host, 'Oi, Ana!');
  await viewer.getByText('Oi, Ana!').waitFor();
  for (const page of [host, viewer]) expect(await chatLines(page)).toEqual(['Oi, Felipe!', 'Oi, Ana!']);

  const hearts = heartsRise(host);
  for (let tap = 0; tap < 3; tap += 1) await viewer.getByRole('button', { name: 'Curtir' }).click();
  await hearts;
  await viewer.getByRole('button', { name: '+ Seguir' }).click();
  await viewer.getByRole('button', { name: 'Seguindo' }).waitFor();

  await host.getByRole('button', { name: 'Encerrar transmissão' }).first().click();
  await host.getByRole('button', { name: 'Encerrar live' }).click();
  await host.getByText('Obrigado por compartilhar seu momento.').waitFor();
  await viewer.getByRole('heading', { name: 'Live encerrada' }).waitFor();
  for (const page of [host, viewer]) {
    await expect
      .poll(() => openThings(page), { timeout: 5_000 })
      .toMatchObject({ connections: [], sockets: [], tracks: [] });
  }
});
