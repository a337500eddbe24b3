/*
 * Follows a support ticket from the user's side: open it, leave, come back to an answer and reply.
 * The order of the author labels in the conversation shows who wrote each message.
 */
import { expect } from 'vitest';
import { journey } from './harness.ts';

journey('a user opens a support ticket, gets an answer and replies', async (world) => {
  const page = await world.member('rafael', '/suporte');
  await page.getByRole('button', { name: 'Abrir chamado' }).click();
  await page.getByLabel('Título do chamado').fill('Recarga não apareceu');
  await page.getByLabel('Como podemos ajudar?').fill('Fiz uma recarga ontem e os diamantes ainda não chegaram.');
  await page.getByRole('button', { name: 'Enviar chamado' }).click();

  // The new ticket opens automatically.
  const conversation = page.getByRole('log');
  // A locator searches anew at each use, so this one also works after the conversation is left and
  // reopened.
  const authors = conversation.getByText(/^(Você|Equipe Orvik · .*)$/);
  await conversation.getByText('ainda não chegaram').waitFor();
  expect(await authors.allInnerTexts()).toEqual(['Você']);

  await page.goBack();
  world.passTime(20_000);
  await page.getByRole('button', { name: /Recarga não apareceu/ }).click();
  // Index 1 is the second label, the team's answer. `allInnerTexts` doesn't wait, so a wait
  // precedes each reading of the authors.
  await authors.nth(1).waitFor();
  await page.getByPlaceholder('Escreva sua mensagem…').fill('Agora apareceram, obrigado!');
  await page.getByRole('button', { name: 'Enviar mensagem' }).click();
  await conversation.getByText('Agora apareceram').waitFor();
  expect(await authors.allInnerTexts()).toEqual(['Você', expect.stringMatching(/^Equipe/), 'Você']);
});
