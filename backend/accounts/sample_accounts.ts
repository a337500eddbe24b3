import { day, minute } from '../../contract/durations.ts';
import { phrase } from '../i18n/phrases.ts';
import { newcomerId, sampleCount, sampleId, sampleLiveId } from '../people/sample_people.ts';
import type { Service } from '../service.ts';
import type { Legal } from './legal.ts';
import type { NotificationDetails } from './notification_list.ts';
import { hashPasswordNow, samplePassword } from './passwords.ts';
import type { Support } from './support.ts';

/** Accounts for signing in: every sample person by first name, and one that has just registered. */
export function createSampleAccounts(service: Service, legal: Legal, support: Support): void {
  const passwordHash = hashPasswordNow(samplePassword);
  for (let index = 0; index < sampleCount; index += 1) {
    const person = service.people.get(sampleId(index));
    Object.assign(person, { email: `${firstName(person.displayName)}@orvik.test`, passwordHash });
    service.people.index(person);
    legal.accept(person.id);
  }
  service.people.add({
    id: newcomerId,
    email: 'novo@orvik.test',
    passwordHash,
    profileCompleted: false,
    createdAt: service.clock.iso(),
  });

  const ana = service.people.get(sampleId(0));
  ana.phone = '+5511999990000';
  service.people.index(ana);

  const answered = support.open(
    ana,
    'finance',
    'Recarga demorou para aparecer',
    'Fiz uma recarga ontem à noite e os diamantes só apareceram depois de uns minutos. Está tudo certo com o pagamento?',
  );
  support.answer(ana, answered);
  const solved = support.open(
    ana,
    'developer',
    'Microfone mudo na live de áudio',
    'Entrei em uma live de áudio e ninguém me ouvia, mesmo com o microfone ligado.',
  );
  support.answer(ana, solved);
  solved.status = 'resolved';

  const notifications: (NotificationDetails & { ago: number; read?: boolean })[] = [
    {
      ago: 4 * minute,
      type: 'live.following_started',
      title: phrase('{0} está ao vivo', 'Rafael Moura'),
      body: phrase('Entre agora e participe da conversa.'),
      data: { liveId: sampleLiveId('study_corner') },
    },
    {
      ago: 38 * minute,
      type: 'support.reply',
      title: phrase('A equipe respondeu seu chamado'),
      body: answered.subject,
      data: { ticketId: answered.id },
    },
    {
      ago: 3 * 60 * minute,
      type: 'inbox.activity',
      title: phrase('{0} respondeu você', 'Camila Duarte'),
      body: phrase('Você tem novas mensagens.'),
    },
    {
      ago: day,
      type: 'ranking.reward',
      data: { appPath: '/ranking', rank: 7, diamonds: 0, frameIds: ['bronze-laurel'] },
    },
    {
      ago: 1.4 * day,
      type: 'gift.granted',
      title: phrase('Você ganhou um presente'),
      body: phrase('Ele já está guardado na sua carteira.'),
      data: { appPath: '/carteira' },
      read: true,
    },
    {
      ago: 2 * day,
      type: 'festival.started',
      title: phrase('O Festival Orvik começou'),
      body: phrase('Lives especiais durante todo o fim de semana.'),
      read: true,
    },
    {
      ago: 4 * day,
      type: 'frame.granted',
      title: phrase('Nova moldura na sua coleção'),
      body: phrase('Use a moldura {0} no seu perfil.', phrase('Aurora')),
      data: { appPath: '/molduras' },
      read: true,
    },
    {
      ago: 6 * day,
      type: 'report.reviewed',
      title: phrase('Sua denúncia foi analisada'),
      body: phrase('Obrigado por ajudar a cuidar da comunidade.'),
      data: { appPath: '/denuncias' },
      read: true,
    },
    {
      ago: 30 * day,
      type: 'account.welcome',
      title: phrase('Boas-vindas ao Orvik Live'),
      body: phrase('Que bom ter você por perto.'),
      data: { appPath: '/notificacoes' },
      read: true,
    },
  ];
  for (const { ago, read, ...details } of notifications) {
    const createdAt = service.clock.iso(-ago);
    service.notifications.add(ana.id, { ...details, createdAt, ...(read && { readAt: service.clock.iso(-ago / 2) }) });
  }
}

/** `João Pedro` signs in as `joao`. */
function firstName(displayName: string): string {
  const [first = ''] = displayName.split(' ');
  return first
    .normalize('NFD')
    .replace(/[^a-z]/gi, '')
    .toLowerCase();
}
