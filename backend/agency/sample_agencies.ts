import { sampleId, stableId } from '../people/sample_people.ts';
import type { Service } from '../service.ts';
import type { Agencies } from './agencies.ts';

/** Owners and members are sample people, by their number. Ana is in none yet. */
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

export function sampleAgencies({ people }: Service, agencies: Agencies): void {
  for (const { owner, members, recruiting = true, ...agency } of samples) {
    const id = stableId(`agency ${agency.code}`);
    const founded = { ...agency, id, ownerId: sampleId(owner), recruiting, suspended: false, isSecured: true };
    agencies.byId.set(id, founded);
    for (const member of members) {
      const membership = agencies.enter(people.get(sampleId(member)), founded, { status: 'active' });
      agencies.change(membership, { hasVideo: true, platformStatus: 'approved' });
    }
  }
}
