/*
 * Tests private messages between two members: sending over a failing connection, retrying a gift,
 * staying scrolled to the end, and video calls. Failures are provoked through the back-end's test
 * hooks, which are armed just before the request they should hit. The journeys then look at what
 * the pages show, and the last one also at the connections and tracks that the browsers still
 * hold.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { desktop, journey } from './harness.ts';
import { openResources } from './open_resources.ts';

const field = (page: Page) => page.getByRole('textbox', { name: 'Escreva uma mensagem' });
const messages = (page: Page) => page.getByRole('log').getByRole('paragraph').allTextContents();

async function openConversation(page: Page, name: string): Promise<void> {
  // The name may also match other buttons, so the first one is taken. The message field appearing
  // is the sign that the conversation is open.
  await page.getByRole('button', { name }).first().click();
  await field(page).waitFor();
}

journey('messages are neither lost nor duplicated when a connection breaks', async (world) => {
  const [ana, kenji] = await Promise.all([
    world.member('ana', '/mensagens'),
    world.member('kenji', '/mensagens', desktop),
  ]);
  await openConversation(ana, 'Kenji Watanabe');
  await openConversation(kenji, 'Ana Beatriz');

  await field(ana).fill('Você toca hoje?');
  await ana.getByRole('button', { name: 'Enviar mensagem' }).click();
  await kenji.getByText('Você toca hoje?').last().waitFor();
  // The sender sees the read mark only once the other side has the conversation open, which is why
  // both open it beforehand.
  await ana.getByRole('img', { name: 'Lida' }).last().waitFor();

  // The message arrives, but its response is lost.
  await world.dev('/drop', { path: '/chat/conversations/:id/messages', method: 'POST', when: 'after' });
  await field(kenji).fill('Toco sim!');
  await kenji.keyboard.press('Enter');
  await ana.getByText('Toco sim!').last().waitFor();
  // The field must become empty although the response was lost; otherwise the sender would be
  // tempted to send the text again.
  await expect.poll(() => field(kenji).inputValue()).toBe('');
  // After the reload, Kenji's page can no longer rely on what it held in memory, so a duplicate
  // that was stored would show.
  await kenji.reload();
  await field(kenji).waitFor();
  for (const page of [ana, kenji]) {
    // Compares the whole text of each paragraph. A count of 0 would mean a lost message, 2 a
    // duplicated one.
    expect((await messages(page)).filter((text) => text === 'Toco sim!')).toHaveLength(1);
  }

  // The draft survives leaving the page and a reload.
  await field(ana).fill('Então eu');
  await ana.getByRole('button', { name: 'Voltar' }).click();
  await ana.reload();
  await openConversation(ana, 'Kenji Watanabe');
  expect(await field(ana).inputValue()).toBe('Então eu');
});

journey('a gift that is retried shows that it is in flight, and then that it has arrived', async (world) => {
  const ana = await world.member('ana', '/mensagens');
  await openConversation(ana, 'Kenji Watanabe');
  // Shared by both hooks below, so that the drop and the delay hit the same route.
  const sending = { path: '/chat/conversations/:id/messages', method: 'POST' };
  await ana.getByRole('button', { name: 'Enviar presente' }).click();
  await ana.getByRole('button', { name: 'Rosa, 19 Diamantes' }).click();
  await world.dev('/drop', { ...sending, when: 'before' });
  await ana.getByRole('button', { name: 'Enviar · ◇ 19' }).click();
  await ana.getByRole('button', { name: 'Confirmar envio pendente' }).waitFor();
  await ana.keyboard.press('Escape');
  // Holds the retry back for a second; without that, the text that shows it in flight could vanish
  // before it is seen.
  await world.dev('/delay', { ...sending, milliseconds: 1_000 });
  await ana.getByRole('button', { name: 'Reenviar' }).click();
  await ana.getByRole('region', { name: 'Kenji Watanabe' }).getByText('Enviando…').waitFor();
  await ana.getByText('Presente enviado.').waitFor();
});

journey('the newest message stays visible when the device is rotated', async (world) => {
  const ana = await world.member('ana', '/mensagens', { viewport: { width: 820, height: 1180 } });
  await openConversation(ana, 'Isabela Rocha');
  const newest = ana.getByRole('log').getByRole('paragraph').last();
  const isInSight = async () => {
    const [message, composer] = [await newest.boundingBox(), await field(ana).boundingBox()];
    // Positions are relative to the viewport. The top of the message must lie below the upper edge
    // and above the message field: with the field at 300, a message at 250 passes, while one at
    // -20 or 320 fails.
    return message!.y > 0 && message!.y < composer!.y;
  };
  // Must hold before the rotation too, or the second check would prove nothing about it.
  await expect.poll(isInSight).toBe(true);
  await ana.setViewportSize({ width: 740, height: 360 });
  await expect.poll(isInSight).toBe(true);
});

journey('a call rings on any page, connects, and releases camera and microphone at the end', async (world) => {
  const [ana, kenji] = await Promise.all([
    world.member('ana', '/mensagens'),
    world.member('kenji', '/suporte', desktop),
  ]);
  await openConversation(ana, 'Kenji Watanabe');
  await ana.getByRole('button', { name: 'Chamada de vídeo' }).click();
  await kenji.getByRole('button', { name: 'Atender' }).click();
  for (const page of [ana, kenji]) {
    await page.getByText(/ · \d\d:\d\d/).waitFor();
    await expect.poll(() => page.locator('video[data-showing]').count(), { timeout: 20_000 }).toBe(2);
  }
  await ana.getByRole('button', { name: 'Encerrar' }).click();
  await kenji.getByText('Chamada encerrada').first().waitFor();
  await kenji.getByRole('button', { name: 'Voltar à conversa' }).click();
  await ana.getByRole('button', { name: 'Voltar à conversa' }).click();
  await ana.getByRole('log').getByText('Chamada de vídeo').last().waitFor();
  for (const page of [ana, kenji]) {
    // Polls because release may finish a little after the call ends. The empty arrays must match
    // exactly, so a single leftover track fails the journey; other fields of the result are
    // ignored.
    await expect.poll(() => openResources(page), { timeout: 5_000 }).toMatchObject({ connections: [], tracks: [] });
  }
});
