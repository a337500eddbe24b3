import { day } from '../../contract/durations.ts';
import { gifts } from '../gifts/gift_catalog.ts';
import type { Person } from '../people/people.ts';
import { sampleCount, sampleId } from '../people/sample_people.ts';
import type { Service } from '../service.ts';
import { cardOf, type EventBadge } from './card_data.ts';
import { eventBadges } from './event_badges.ts';
import { GiftCollections } from './gift_collections.ts';

/** Country, city and bio of the sample people, in their order. */
const origins: [country: string, city?: string, bio?: string][] = [
  ['BR', 'São Paulo', 'Curiosa profissional. Aqui para ouvir boas histórias e rir alto. ☕'],
  ['BR', 'Curitiba', 'Pergunte o que quiser: respondo quase tudo.'],
  ['BR', 'Recife', 'Cabelo rosa, fone no ouvido, playlist infinita.'],
  ['BR', 'Salvador', 'Filmo a cidade depois da chuva.\nLives de terça a sábado, às 21h.'],
  ['BR', 'Belo Horizonte', 'Cantora. Voz, violão e os pedidos de vocês. 🎤\nContato para shows pelo direct.'],
  ['JP', '大阪', 'Piano, luz baixa e jazz até tarde. 🎹'],
  ['BR', 'Rio de Janeiro', 'Conversa sem roteiro todas as noites. Puxa uma cadeira, que a casa é sua! ✨'],
  ['US', 'Atlanta', 'Beats, basketball and bad puns.'],
  ['BR', 'Maceió', 'Receitas de família, passo a passo. Domingo é dia de moqueca. 🍲'],
  ['AR', 'Córdoba', 'Fútbol, mate y charla tranquila.'],
  ['MY', 'Penang'],
  ['BR', 'Goiânia'],
  ['BR', 'Florianópolis', 'Mar cedo, live tarde.'],
  ['DE', 'Hamburg', 'Lerne Portugiesisch, bitte langsam sprechen 🙂'],
  ['IN', 'Kochi', 'Pôr do sol no terraço, chá e boa companhia.'],
  ['BR', 'Fortaleza', 'Campeonato de Neon Race às quartas. Bora fechar! 🏁'],
  ['CO', 'Medellín'],
  ['NG', 'Lagos', 'Style, suits and stories from Lagos.'],
];
const elsewhere = ['BR', 'PT', 'BR', 'KR', 'BR', 'LB', 'BR', 'FR'];

const badges = Object.entries(eventBadges);

const placeOf = new Map(Array.from({ length: sampleCount }, (_, index) => [sampleId(index), index]));

/** Invented numbers of followers and likes, because sample people seem popular beyond the other sample people. */
export function inventedFansOf(person: Person) {
  const index = placeOf.get(person.id);
  if (index === undefined) return { followers: 0, following: 0, likes: 0 };
  const followers = 180 + ((index * 7_919) % 10_007) * (1 + (index % 5));
  return { followers, following: 40 + ((index * 131) % 400), likes: followers * 3 + ((index * 613) % 1_000) };
}

/** Fills in cards, badges and gift collections of the sample people. */
export function createSampleCards(service: Service): void {
  const { clock, people } = service;
  const collections = service.get(GiftCollections);
  for (let index = 0; index < sampleCount; index++) {
    const person = people.get(sampleId(index));
    const [country, city = null, bio = null] = origins[index] ?? [elsewhere[index % elsewhere.length]!];
    const card = cardOf(person);
    Object.assign(card, { city, bio, residenceCountryCode: country, registrationCountryCode: country });
    const owned = badges.filter((_, place) => index === 0 || (index + place) % 3 !== 1);
    card.badges = owned.map(
      ([id, name], place): EventBadge => ({
        id,
        name,
        imageUrl: `/media/badges/${id}.webp`,
        expiresAt: clock.iso((9 + 11 * place) * day),
      }),
    );
    card.displayedBadges = owned.slice(0, 3).map(([id]) => id);
    for (const [place, { id, diamonds }] of gifts.entries()) {
      // Expensive gifts are rarer, and no user has all of them.
      const usual = 900 / Number(diamonds) ** 0.6;
      const share = (step: number) => ((index * 37 + place * 61 + step) % 100) / 100;
      collections.invent(person.id, 'sent', id, Math.floor(usual * share(13) * 0.5));
      collections.invent(person.id, 'received', id, Math.floor(usual * share(71) * 3));
    }
  }
}
