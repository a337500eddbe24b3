/*
 * Follows one new user from registration through the profile photo, the documents and a live to
 * signing out. It is one long path in which the steps build on each other: the profile needs the
 * confirmed account, and signing out needs the session that began with it.
 */
import { fileURLToPath } from 'node:url';
import { journey } from './harness.ts';
import { pictureMoves, soundIsHeard } from './live_steps.ts';

const photo = fileURLToPath(new URL('../public/assets/orvik/icon-512.png', import.meta.url));

journey('a new user registers, completes the profile, watches a live and signs out', async (world) => {
  // Set before the registration, so that it includes the step with the code.
  await world.dev('/options', { emailVerificationRequired: true });
  const page = await world.visitor('newcomer', '/perfil');
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await press('Entrar no Orvik');
  await press('Criar conta');
  await page.getByLabel('E-mail', { exact: true }).fill('bia@example.com');
  await page.getByLabel('Senha', { exact: true }).fill('uma senha boa');
  await press('Continuar');
  await page.getByLabel('Código de 6 dígitos').fill('000000');
  await press('Confirmar e continuar');

  // The wait for the file chooser is listed first, because the chooser opens during the click and
  // a wait begun afterwards could miss it.
  const [picker] = await Promise.all([page.waitForEvent('filechooser'), press('Adicionar foto')]);
  await picker.setFiles(photo);
  await press('Usar foto');
  await page.getByLabel('Como quer ser chamado?').fill('Bia');
  await press('Tudo pronto. Vamos entrar');
  await page.getByRole('heading', { name: 'Bia' }).waitFor();

  await press('Revisar documentos');
  await page.getByRole('checkbox', { name: /^Li e aceito/ }).check();
  await press('Aceitar documentos');
  await page.getByText('Você aceitou a versão atual dos documentos.').waitFor();
  await page.goBack();

  await press('Ao vivo');
  // nth counts from zero, so this opens the third live in the list.
  await page
    .getByRole('button', { name: /^Live de / })
    .nth(2)
    .click();
  await pictureMoves(page);
  await soundIsHeard(page);
  await press('Sair da live');

  await press('Perfil');
  await press('Configurações');
  await press('Sair da conta');
  await press('Sair');
  // The button to sign in is back, so the page treats the user as a guest again.
  await page.getByRole('button', { name: 'Entrar no Orvik' }).waitFor();
});
