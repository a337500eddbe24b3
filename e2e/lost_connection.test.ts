import { setTimeout as sleep } from 'node:timers/promises';
import { expect } from 'vitest';
import { Lives } from '../backend/lives/lives.ts';
import { journey, type World } from './harness.ts';
import { chatLines, goLive, pictureMoves, say } from './live_steps.ts';
import { Network } from './network.ts';

const troubled = 'A conexão oscilou. Tentando recuperar o vídeo…';

journey(
  'a live survives lost responses, a lost network and a restart, and ends properly without its host',
  async (world) => {
    const [host, viewer] = await Promise.all([world.member('felipe', '/transmitir'), world.member('ana', '/perfil')]);
    const network = await Network.of(viewer);
    await goLive(host, 'Aconteça o que acontecer');
    await viewer.getByRole('button', { name: 'Ao vivo', exact: true }).click();
    await viewer
      .getByRole('button', { name: /Aconteça o que acontecer/ })
      .first()
      .click();
    await pictureMoves(viewer);

    // The message and the likes take effect, but the responses are lost. The app sends the message again.
    await world.dev('/drop', { path: '/lives/:id/chat', when: 'after' });
    await world.dev('/drop', { path: '/lives/:id/likes', when: 'after' });
    await viewer.getByRole('button', { name: 'Curtir' }).click();
    await say(viewer, 'Um');
    await host.getByText('Um', { exact: true }).waitFor();
    const field = viewer.locator('textarea[data-live-chat]');
    await expect.poll(() => field.inputValue(), { timeout: 10_000 }).toBe('Um');
    await field.press('Enter');
    await expect.poll(() => field.inputValue(), { timeout: 10_000 }).toBe('');
    // The app collects taps for a moment before sending them.
    await expect.poll(() => ownLive(world)?.likeCount).toBe(1);

    await network.cut();
    breakSockets(world);
    const tenSeconds = sleep(10_000);
    await say(host, 'Dois');
    await say(viewer, 'Três');
    await viewer.getByText(troubled).waitFor();
    await tenSeconds;
    await network.mend();
    await viewer.getByText('Dois', { exact: true }).waitFor();
    await field.press('Enter');
    await host.getByText('Três', { exact: true }).waitFor();
    await pictureMoves(viewer);

    await world.restartServer();
    await say(viewer, 'Quatro');
    await host.getByText('Quatro', { exact: true }).waitFor();
    for (const page of [viewer, host]) await page.getByText(troubled).waitFor();
    for (const page of [viewer, host]) await page.getByText(troubled).waitFor({ state: 'hidden' });
    await pictureMoves(viewer);
    for (const page of [viewer, host]) expect(await chatLines(page)).toEqual(['Um', 'Dois', 'Três', 'Quatro']);
    expect(ownLive(world)?.likeCount).toBe(1);

    // The host's tab is closed. The live ends after a timeout.
    await host.close();
    await viewer.getByText(troubled).waitFor();
    world.passTime(35_000);
    await viewer.getByRole('heading', { name: 'Live encerrada' }).waitFor();
  },
);

function breakSockets({ service }: World): void {
  for (const socket of service.sockets.labelled({ kind: 'live' })) socket.terminate();
}

function ownLive({ service }: World) {
  return service
    .get(Lives)
    .running()
    .find(({ crowd }) => !crowd);
}
