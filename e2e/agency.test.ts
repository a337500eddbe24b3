/*
 * Plays two stories of agencies through the pages, as their users would. Each step waits for a
 * text or button that the previous action must bring, so the order of the steps matters. The first
 * story moves between the founder's page, a portal in a popup and a second user's page. Answers
 * from the other side, such as an approval or a reply, are awaited after `passTime` moves the
 * world's time on.
 */
import { journey } from './harness.ts';

journey('a user founds an agency and opens its portal, and a streamer joins with its code', async (world) => {
  const owner = await world.member('marina', '/agencia');
  await owner.getByRole('button', { name: /^Criar minha agência/ }).click();
  await owner.getByLabel('Nome da agência').fill('Farol');
  await owner.getByLabel('Seu plano para a agência').fill('Acompanhar dez criadores, com ensaio toda terça.');
  // The draft is restored after a reload.
  await owner.reload();
  // Name and plan aren't typed again. The heading `Farol` in the portal later shows that the name
  // survived the reload.
  await owner.getByLabel('Confirmo que as informações').check();
  await owner.getByRole('button', { name: 'Enviar solicitação' }).click();
  await owner.getByText('EM ANÁLISE').waitFor();

  world.passTime(30_000);
  await owner.getByRole('button', { name: 'Atualizar solicitação' }).click();
  // Starts listening before the click, since the popup could otherwise open unnoticed. Awaiting it
  // here would block the click that opens it.
  const opened = owner.waitForEvent('popup');
  await owner.getByRole('button', { name: 'Abrir portal da agência' }).click();
  const portal = await opened;
  await portal.getByRole('heading', { name: 'Farol' }).waitFor();
  await portal.getByRole('button', { name: 'Confirmar autenticador' }).click();
  await portal.getByText('Confirmado').waitFor();
  await portal.close();
  await owner.getByRole('button', { name: 'Atualizar solicitação' }).click();
  // Keeps only the digits, so the label and any separators don't get into the field where the
  // streamer enters the code.
  const code = (await owner.getByText(/^Código da agência: /).innerText()).replace(/\D/g, '');

  const streamer = await world.member('bruno', '/agencia');
  await streamer.getByRole('button', { name: /^Entrar em uma agência/ }).click();
  await streamer.getByLabel('Código da agência').fill(code);
  await streamer.getByRole('button', { name: 'Buscar agência' }).click();
  await streamer.getByLabel('Apresente-se').fill('Toco violão aos sábados.');
  await streamer.getByLabel('WhatsApp com código do país').fill('+55 11 98888-0000');
  await streamer.getByRole('button', { name: 'Solicitar entrada' }).click();
  await streamer.getByText('ENTRADA EM ANÁLISE').waitFor();
  // The request came from another user's page, so the owner's page is refreshed before its counts
  // are read.
  await owner.getByRole('button', { name: 'Atualizar solicitação' }).click();
  // A request doesn't count as a streamer until it is accepted.
  await owner.getByText('0 streamers · 1 solicitação de entrada').waitFor();

  world.passTime(20_000);
  await streamer.reload();
  await streamer.getByText('MINHA EQUIPE').waitFor();
  await streamer.getByRole('button', { name: 'Sair da agência' }).click();
  await streamer.getByRole('button', { name: 'Confirmar' }).click();
  await streamer.getByText('Histórico de participação').click();
  // Exact, so that a longer sentence containing these words doesn't pass.
  await streamer.getByText('Você saiu', { exact: true }).waitFor();
});

journey(
  'an invited streamer joins an agency, answers an appointment, and gets an answer to a ticket',
  async (world) => {
    const streamer = await world.member('ana', '/agencia');
    await streamer.getByRole('button', { name: 'Minha jornada, convites e atendimento' }).click();
    // Playwright refuses to click a locator that matches several elements, so `first` is needed
    // where more than one invitation is listed.
    await streamer.getByRole('button', { name: 'Conhecer e aceitar' }).first().click();
    await streamer.getByRole('button', { name: 'Concordar e entrar' }).click();
    await streamer.getByText('Um plano para começar').waitFor();

    world.passTime(20_000);
    await streamer.goto('/notificacoes');
    await streamer.getByRole('button', { name: 'Ver acompanhamento' }).first().click();
    await streamer.getByText('Meu progresso').waitFor();
    // Without `exact`, the name would match any part of a label in any case, such as that of
    // `Conhecer e aceitar`.
    await streamer.getByRole('button', { name: 'Aceitar', exact: true }).click();
    await streamer.getByRole('button', { name: 'Marcar como concluído' }).waitFor();

    await streamer.getByRole('button', { name: 'Falar com a agência' }).click();
    await streamer.getByLabel('Assunto').fill('Primeira semana');
    await streamer.getByLabel('Como podemos ajudar?').fill('Por onde eu começo?');
    await streamer.getByRole('button', { name: 'Enviar', exact: true }).click();
    // Only the start of the name is compared, because the button can contain more than the
    // subject.
    await streamer.getByRole('button', { name: /^Primeira semana/ }).waitFor();
    world.passTime(20_000);
    await streamer.getByRole('button', { name: /^Primeira semana/ }).click();
    await streamer.getByText('Oi, Ana!').waitFor();
    await streamer.getByLabel('Sua resposta').fill('Obrigada!');
    // Only selects the closing; the button below sends it together with the reply.
    await streamer.getByLabel('Atendimento').selectOption('Encerrar atendimento');
    await streamer.getByRole('button', { name: 'Enviar resposta' }).click();
    // Searches only the log, since the same words were typed into the reply field and wouldn't
    // prove that the reply was posted.
    await streamer.getByRole('log').getByText('Obrigada!').waitFor();
    await streamer.getByRole('button', { name: 'Voltar' }).click();
    await streamer.getByText(/Encerrado$/).waitFor();
  },
);
