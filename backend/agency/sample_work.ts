/*
 * Gives two sample people something to see on their agency page, using the same objects as the
 * routes. The sample agencies must exist before, since the agencies are found by code and Rafael's
 * membership is taken for granted.
 */
import { day } from '../../contract/durations.ts';
import { sampleId } from '../people/sample_people.ts';
import type { Service } from '../service.ts';
import type { Agencies } from './agencies.ts';
import type { MemberWork } from './my_work.ts';

/** Ana has two invitations. Rafael is a member and has appointments and tickets in every status. */
export function createSampleWork(
  { clock }: Service,
  agencies: Agencies,
  { agenda, invitations, support }: MemberWork,
): void {
  const [ana, rafael] = [sampleId(0), sampleId(1)];
  invitations.invite(ana, agencies.findByCode('730118')!.id);
  invitations.invite(
    ana,
    agencies.findByCode('482015')!.id,
    'Assistimos à sua live de sábado e adoramos. Quer ensaiar com a gente às terças?',
  );

  const membership = agencies.activeOf(rafael)!;
  const { agencyId } = membership;
  // Seventy days ago, so that even his oldest appointment, 60 days back, is later than his
  // joining.
  membership.joinedAt = clock.now() - 70 * day;
  // Proposes an appointment as usual, then moves its start into the past before answering it.
  const talk = (topic: number, status: 'completed' | 'declined' | 'accepted', daysAgo = 0) => {
    const appointment = agenda.propose(membership, topic);
    appointment.startsAt -= daysAgo * day;
    agenda.answer(appointment, status);
  };
  talk(0, 'completed', 60);
  talk(1, 'declined', 30);
  talk(1, 'accepted');

  const closed = support.open(rafael, agencyId, 'Luz para lives à noite', 'Minha imagem fica escura depois das oito.');
  support.answer(closed);
  support.addMessage(closed, { text: 'Deu certo com o abajur. Obrigado!' }, 'closed');
  const escalated = support.open(
    rafael,
    agencyId,
    'Horário trocado sem aviso',
    'Minha conversa mudou de dia duas vezes.',
  );
  // The first answer comes before the escalation and the second after it, so this ticket shows
  // both stages. The last ticket stays open with one answer.
  support.answer(escalated);
  support.addMessage(escalated, { text: 'Prefiro que a administração veja isso.' }, 'escalated');
  support.answer(escalated);
  support.answer(support.open(rafael, agencyId, 'Meta deste mês', 'Viajo na última semana. Dá para ajustar a meta?'));
}
