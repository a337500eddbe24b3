import { day, hour, minute } from '../../contract/durations.ts';
import { phrase } from '../i18n/phrases.ts';
import { sampleId } from '../people/sample_people.ts';
import type { Service } from '../service.ts';
import { OfficialChannels } from './official_channels.ts';

/** The official channels of a user who has been here for a while. */
export function createSampleOfficialMessages(service: Service): void {
  const channels = service.get(OfficialChannels);
  const anaId = sampleId(0);
  const ago = (time: number) => service.clock.iso(-time);
  channels.postCode(anaId, '482913', 9 * day);
  channels.post(anaId, {
    channel: 'news',
    title: phrase('Novo acesso à sua conta'),
    body: phrase(
      'Sua conta foi usada em um novo aparelho, em São Paulo. Se foi você, está tudo certo. Se não foi, troque sua senha agora.',
    ),
    createdAt: ago(9 * day - minute),
  });
  channels.markAllRead(anaId);
  channels.post(anaId, {
    channel: 'news',
    title: phrase('Chamadas com som e imagem chegaram 🎉'),
    body: phrase(
      'Agora você pode ligar para quem conversa com você: abra a conversa e toque no telefone ou na câmera. Só quem você aceitou consegue te ligar.',
    ),
    createdAt: ago(5 * hour),
  });
  const answered = service.notifications.of(anaId).find(({ type }) => type === 'support.reply');
  if (answered) {
    channels.postAnswer(anaId, { id: String(answered.data.ticketId), subject: `${answered.body}` }, answered.createdAt);
  }
}
