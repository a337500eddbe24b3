/*
 * Creates three sample agencies and holds the coach and goal for each of them. Every entry of
 * `samples` becomes an agency, an approved application of its owner and active memberships.
 * `sampleTeams` is linked to these entries only by the agency code, so a code has to be changed in
 * both places. The sample people must exist first, because owners and members are looked up by
 * their ids.
 */
import { day } from '../../contract/durations.ts';
import { phrase } from '../i18n/phrases.ts';
import { sampleId, stableId } from '../people/sample_people.ts';
import type { Service } from '../service.ts';
import type { Agencies } from './agencies.ts';
import type { Applications } from './applications.ts';
import type { Team } from './coaches_and_goals.ts';

/** Owners and members are numbers of sample people. Ana is in none yet. */
const samples = [
  {
    code: '482015',
    name: 'Constelação',
    country: 'BR',
    description: 'Música, conversa e companhia. Ensaios abertos às terças e acompanhamento toda semana.',
    whatsapp: '+5511988880000',
    owner: 10,
    members: [1, 3, 5],
  },
  {
    code: '730118',
    name: 'Maré Alta',
    country: 'PT',
    description: 'Para quem começa agora: horários leves e alguém que assiste às suas primeiras lives.',
    whatsapp: '+351910000000',
    owner: 13,
    members: [6, 8],
  },
  {
    code: '905533',
    name: 'Estúdio Horizonte',
    country: 'BR',
    description: 'Uma equipe pequena de jogos e tecnologia.',
    whatsapp: null,
    owner: 18,
    members: [4],
    recruiting: false,
  },
];

/** By agency code. Agencies that users found have no coach. */
export const sampleTeams: Record<string, Team> = {
  482015: {
    coachId: sampleId(19),
    goal: {
      minutes: 600,
      days: 8,
      diamonds: 5000,
      guidance: phrase('Prefira três noites fixas na semana: quem gosta de você aprende quando voltar.'),
    },
  },
  730118: {
    coachId: sampleId(24),
    goal: {
      minutes: 180,
      days: 4,
      diamonds: 0,
      guidance: phrase('Neste começo conta aparecer. Lives curtas valem tanto quanto as longas.'),
    },
  },
  905533: {
    coachId: sampleId(22),
    goal: {
      minutes: 0,
      days: 0,
      diamonds: 0,
      guidance: phrase('Teste um jogo novo por semana e conte ao time como foi.'),
    },
  },
};

export function createSampleAgencies(
  { people, clock }: Service,
  agencies: Agencies,
  { all: applications }: Applications,
): void {
  // Takes out what the agency doesn't store in this form: `owner` becomes `ownerId`, and `members`
  // become memberships. Agencies recruit unless their entry says otherwise, as 905533 does.
  for (const { owner, members, recruiting = true, ...agency } of samples) {
    const id = stableId(`agency ${agency.code}`);
    // The application is stored under this id, so each sample agency needs a different owner. A
    // second one with the same owner would replace the first one's application.
    const ownerId = sampleId(owner);
    const founded = { ...agency, id, ownerId, recruiting, suspended: false, isSecured: true };
    agencies.byId.set(id, founded);
    // The app shows owners their team only if their application was approved.
    applications.set(ownerId, {
      personId: ownerId,
      name: agency.name,
      kind: 'new',
      country: agency.country,
      contactEmail: people.get(ownerId).email!,
      description: agency.description,
      platforms: [],
      status: 'approved',
      version: 1,
      reviewReason: '',
      createdAt: clock.iso(-300 * day),
    });
    // These members count as approved without having sent a video. Person 1 has to stay in one of
    // the lists, because `createSampleWork` relies on that active membership.
    for (const member of members) {
      const membership = agencies.startMembership(people.get(sampleId(member)), founded, { status: 'active' });
      agencies.change(membership, { hasVideo: true, platformStatus: 'approved' });
    }
  }
}
