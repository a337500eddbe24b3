import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { minute } from '../../contract/durations.ts';
import { sampleCount, sampleId, sampleLiveId } from '../people/sample_people.ts';
import { highlightLength } from './likes.ts';
import type { Lives } from './lives.ts';
import { type Clip, readClip } from './relay/clip.ts';
import { ClipPlayer } from './relay/clip_player.ts';
import type { Room } from './room.ts';

interface Sample {
  /** The number of the host among the sample people. */
  host: number;
  clip: string;
  title: string;
  category: string;
  viewers: number;
  gameName?: string;
  /** The number of a moderator among the sample people. */
  moderator?: number;
}

const samples: Sample[] = [
  {
    host: 6,
    clip: 'living_room',
    title: 'Noite sem roteiro: vem conversar',
    category: 'Conversa',
    viewers: 1284,
    moderator: 0,
  },
  { host: 4, clip: 'music_stage', title: 'Voz, alma e pedidos de vocês', category: 'Música', viewers: 2310 },
  {
    host: 15,
    clip: 'neon_race',
    title: 'Hoje eu fecho o campeonato',
    category: 'Jogos',
    viewers: 947,
    gameName: 'Neon Race',
  },
  { host: 8, clip: 'kitchen', title: 'Moqueca de domingo, passo a passo', category: 'Lifestyle', viewers: 612 },
  { host: 1, clip: 'study_corner', title: 'Pergunte o que quiser', category: 'Conversa', viewers: 388 },
  { host: 3, clip: 'night_drive', title: 'A cidade depois da chuva', category: 'Lifestyle', viewers: 1045 },
  { host: 14, clip: 'terrace', title: 'Pôr do sol no terraço', category: 'Conversa', viewers: 731 },
  { host: 5, clip: 'piano_bar', title: 'Piano ao vivo, luz baixa', category: 'Música', viewers: 564 },
  {
    host: 27,
    clip: 'bubble_game',
    title: 'Sem perder uma bolha',
    category: 'Jogos',
    viewers: 276,
    gameName: 'Bolhas Mágicas',
  },
  { host: 28, clip: 'moon_sea', title: 'O mar para dormir melhor', category: 'Lifestyle', viewers: 1512 },
  { host: 35, clip: 'ink_flowers', title: 'Pintando flores com calma', category: 'Talentos', viewers: 203 },
];

const clips = fileURLToPath(new URL('./clips/', import.meta.url));
const figuresMove = 4_000;
const highlightedAtOnce = 2;
const crowdSize = 18;
const viewersPerSupporter = 60;

/** Sample lives, which play a clip with music and have a simulated audience. */
export function createSampleLives(lives: Lives): void {
  const { service } = lives;
  const rooms = samples.flatMap(({ host, clip, title, category, viewers, gameName, moderator }, index) => {
    if (!existsSync(`${clips}${clip}.ivf`)) return [];
    const person = service.people.get(sampleId(host));
    const room = lives.add({
      id: sampleLiveId(clip),
      title,
      category,
      gameName,
      source: gameName ? 'mobile_screen' : 'camera',
      host: person,
      coverUrl: `/media/lives/${clip}.webp`,
    });
    room.crowd = { count: viewers, people: guestsOf(lives, index).slice(0, crowdSize) };
    room.status = 'live';
    room.startedAt = service.clock.now() - (index * 7 + 6) * minute;
    room.updatePeak();
    const helper = moderator === undefined ? undefined : service.people.find(sampleId(moderator));
    if (helper) {
      const thanks = { actorName: person.displayName, reason: 'Obrigada por cuidar da conversa!' };
      room.moderation.apply({ action: 'promote', target: helper, ...thanks });
    }
    const supporters = guestsOf(lives, index).slice(0, 6 + Math.round(viewers / viewersPerSupporter));
    for (const [place, guest] of supporters.entries()) {
      room.supporters.set(guest, BigInt(Math.round((viewers * 3) / (place + 1))));
    }
    const stop = lives.relay.play(room.id, new ClipPlayer(() => loadClip(clip)));
    lives.ended.subscribe((ended) => ended === room && stop());
    return [room];
  });

  service.media.on('/media/lives/:name.webp', ({ name }) =>
    samples.some(({ clip }) => clip === name) && existsSync(`${clips}${name}.webp`)
      ? { type: 'image/webp', body: readFileSync(`${clips}${name}.webp`) }
      : undefined,
  );
  service.clock.every(figuresMove, () => {
    for (const [index, room] of rooms.entries()) if (!room.ended) moveCrowd(lives, room, samples[index]!.viewers);
  });
  const running = () => rooms.filter(({ ended }) => !ended);
  highlight(lives, running(), 0);
  let turn = 0;
  service.clock.every(highlightLength, () => {
    turn += highlightedAtOnce;
    highlight(lives, running(), turn);
  });
}

const loaded = new Map<string, Clip>();

export function loadClip(name: string): Clip {
  const known = loaded.get(name);
  if (known) return known;
  const clip = readClip(readFileSync(`${clips}${name}.ivf`), readFileSync(`${clips}${name}.opus.ivf`));
  loaded.set(name, clip);
  return clip;
}

/** Starts at 1, because new users sign in as the first sample person and shouldn't meet themselves. */
function guestsOf({ service }: Lives, index: number) {
  return Array.from({ length: sampleCount - 1 }, (_, place) => 1 + ((index * 5 + place * 2) % (sampleCount - 1)))
    .filter((person) => person !== samples[index]!.host)
    .map((person) => service.people.get(sampleId(person)));
}

/** A random walk of the viewer count, which is pulled back towards its usual value. */
export function moveCrowd(lives: Lives, room: Room, usual: number): void {
  const { crowd } = room;
  if (!crowd) return;
  const pull = (usual - crowd.count) * 0.04;
  const step = (Math.random() - 0.5) * usual * 0.018;
  crowd.count = Math.max(1, Math.round(crowd.count + pull + step));
  room.updatePeak();
  lives.figuresChanged(room);
}

function highlight({ service }: Lives, rooms: Room[], turn: number): void {
  const now = service.clock.now();
  const until = new Date(now + highlightLength).toISOString();
  for (const room of rooms) room.highlight = undefined;
  for (let place = 0; place < Math.min(highlightedAtOnce, rooms.length); place++) {
    rooms[(turn + place) % rooms.length]!.highlight = { startsAt: new Date(now).toISOString(), expiresAt: until };
  }
}
