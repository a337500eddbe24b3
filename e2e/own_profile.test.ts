/*
 * Drives one account through Playwright on a phone and a computer. The phone first changes photo
 * and name alone, then both devices open the public information before either saves, so both start
 * from the same state. The computer saves a city, after which the phone's own save has to go
 * through an update step. At the end the phone has the city and the computer has the biography.
 */
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { desktop, journey } from './harness.ts';

const photo = fileURLToPath(new URL('../public/assets/orvik/icon-512.png', import.meta.url));

/** The last match is in the top editor, because one opens over another. */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click();

async function openPublicInformation(page: Page): Promise<void> {
  await press(page, 'Editar perfil');
  await press(page, 'Informações públicas');
  await page.getByLabel('Biografia').waitFor();
}

journey('a user edits their profile on two devices at once without losing changes', async (world) => {
  const phone = await world.member('ana', '/perfil');
  // The wait has to start before the press, because the file chooser's event isn't repeated for a
  // listener that comes late.
  const [picker] = await Promise.all([phone.waitForEvent('filechooser'), press(phone, 'Alterar foto de perfil')]);
  await picker.setFiles(photo);
  await press(phone, 'Usar foto');
  await phone.getByLabel('Nome de exibição').fill('Ana de Lima');
  await press(phone, 'Salvar alterações');
  await phone.getByRole('heading', { name: 'Ana de Lima' }).waitFor();

  const computer = await world.member('ana', '/perfil', desktop);
  await openPublicInformation(phone);
  await openPublicInformation(computer);
  await phone.getByLabel('Biografia').fill('Escrita no telefone');
  await computer.getByLabel('Cidade').fill('Olinda');
  await press(computer, 'Salvar alterações');
  await computer.getByLabel('Biografia').waitFor({ state: 'detached' });

  await press(phone, 'Salvar alterações');
  await press(phone, 'Atualizar informações');
  // The phone never typed a city, so this value can only have come from the computer's save.
  await phone.getByLabel('Cidade').and(phone.locator('[value="Olinda"]')).waitFor();
  await press(phone, 'Salvar alterações');
  await phone.getByLabel('Biografia').waitFor({ state: 'detached' });
  await press(computer, 'Informações públicas');
  await computer.getByText('Escrita no telefone').waitFor();
});
