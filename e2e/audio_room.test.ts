/*
 * Walks three browsers through one audio room: a host opens it, a guest asks to speak and is let
 * in, and a listener watches. The checks rest on what each page shows, namely the accessible names
 * of the seats and the voice level drawn around them. The order matters, because the room's path
 * is read from the host's URL once the host is seated.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { desktop, journey } from './harness.ts';

/** For each seat, whether this browser receives an audible voice. */
const hears = (page: Page) =>
  page.evaluate(async () => {
    const rings = [...document.querySelectorAll<HTMLElement>('[data-testid^="audio-speaking-"] > span')];
    // The limit itself is excluded: a level of 0.2 gives true, 0.05 gives false.
    return rings.map((ring) => Number(ring.style.getPropertyValue('--voice')) > 0.05);
  });

const seated = (page: Page, name: string, status: string) =>
  page.getByRole('listitem', { name: `${name}, ${status}` }).waitFor();

journey(
  'a host accepts a guest in an audio room, everybody hears them, and their seat becomes free when they leave',
  async (world) => {
    const felipe = await world.member('felipe', '/transmitir', desktop);
    await felipe.getByRole('button', { name: /^Sala de áudio/ }).click();
    await felipe.getByLabel('Título da sala').fill('Conversa de fim de ano');
    await felipe.getByRole('button', { name: 'Abrir sala de áudio' }).click();
    await seated(felipe, 'Felipe Cardoso', 'Falando');
    const room = new URL(felipe.url()).pathname;
    const [ana, luna] = await Promise.all([world.member('ana', room), world.member('luna', room, desktop)]);
    for (const page of [ana, luna]) await seated(page, 'Felipe Cardoso', 'Falando');

    await ana.getByRole('button', { name: 'Pedir para falar' }).click();
    await felipe.getByRole('button', { name: 'Participantes e solicitações' }).click();
    await felipe.getByRole('button', { name: 'Aceitar: Ana Beatriz' }).click();
    await felipe.keyboard.press('Escape');
    for (const page of [felipe, ana, luna]) await seated(page, 'Ana Beatriz', 'Falando');
    // Polls because both voices must exceed the limit in the same sample. Two entries also mean
    // that exactly two seats have a ring.
    for (const page of [felipe, luna]) await expect.poll(() => hears(page), { timeout: 10_000 }).toEqual([true, true]);

    await ana.getByRole('button', { name: 'Desligar microfone' }).click();
    await seated(luna, 'Ana Beatriz', 'Microfone desligado');
    await ana.getByRole('button', { name: 'Sair do microfone' }).click();
    await ana.getByRole('button', { name: 'Pedir para falar' }).waitFor();
    // The pattern accepts whatever status follows the name, so this waits until the seat entry is
    // gone, not merely relabelled.
    await luna.getByRole('listitem', { name: /^Ana Beatriz/ }).waitFor({ state: 'detached' });
  },
);
