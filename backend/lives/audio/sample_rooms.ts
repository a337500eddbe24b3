/*
 * Fills the sample audio rooms with life. Each room gets its own `Talk`, which calls `takeTurn` to
 * choose who speaks, while a timer runs `look` to answer requests and exchange guests. `stops`
 * connects the two: it holds the guests who are seated and playing, so sitting down and standing
 * up must change the seat, the relay and this map together.
 */
import { minute } from '../../../contract/durations.ts';
import { seatCount } from '../../../contract/request_limits.ts';
import { isSimulated } from '../../chat/sample_replies.ts';
import type { Person } from '../../people/people.ts';
import { sampleCount, sampleId, sampleLiveId } from '../../people/sample_people.ts';
import { pickRandom } from '../sample_audience.ts';
import { moveCrowd } from '../sample_lives.ts';
import type { AudioRooms } from './audio_rooms.ts';
import { seatStream } from './seat_media.ts';
import { hostSeat } from './seats.ts';
import { type Speaker, Talk } from './talk/talk.ts';
import { voiceOf } from './talk/voices.ts';

interface Sample {
  /** The host's music. The host's voice is part of the recording. */
  music: string;
  title: string;
  /** Numbers of sample people. */
  host: number;
  guests: number[];
  listeners: number;
}

const samples: Sample[] = [
  {
    music: 'varanda',
    title: 'Histórias que ninguém acredita',
    host: 24,
    guests: [19, 12],
    listeners: 318,
  },
  {
    music: 'ultima-mesa',
    title: 'Madrugada sem pressa, só conversa',
    host: 32,
    guests: [16, 17],
    listeners: 542,
  },
  {
    music: 'domingo-na-praca',
    title: 'Samba, café e fofoca boa',
    host: 39,
    guests: [25],
    listeners: 167,
  },
];

const tick = 1_000;
const listenersMove = 4_000;
const crowdSize = 16;
/** How long the host takes to accept a request. */
const timeToAccept = 3_500;
/** The probabilities of what guests do before each turn. */
const chance = { goingOn: 0.45, muting: 0.3, silence: 0.12, comingBack: 0.15 };

/**
 * `{0}` stands for the first name of the new guest.
 */
const welcomes = [
  'Chega mais, {0}! O microfone é seu.',
  '{0} subiu! Conta pra gente de onde você fala.',
  'Bem-vindo à roda, {0}.',
];

/** Sample audio rooms: simulated guests talk over music, and listeners who ask for a seat get one. */
export function createSampleRooms(rooms: AudioRooms): void {
  for (const [index, sample] of samples.entries()) open(rooms, sample, index);
}

function open(rooms: AudioRooms, { music, title, host, guests, listeners }: Sample, index: number): void {
  const { lives } = rooms;
  const { service } = lives;
  const { clock, people } = service;
  const person = people.get(sampleId(host));
  const room = lives.add({ id: sampleLiveId(music), title, category: 'Conversa', source: 'audio', host: person });
  const invited = guests.map((place) => people.get(sampleId(place)));
  // Invited guests can also be among the others, so the set keeps each person once.
  room.crowd = { count: listeners, people: [...new Set([...invited, ...others(rooms, index, person)])] };
  room.status = 'live';
  // The rooms seem to have started 9, 20 and 31 minutes ago.
  room.startedAt = clock.now() - (index * 11 + 9) * minute;
  room.updatePeak();

  const seats = rooms.seatsOf(room);
  const talk = new Talk(takeTurn, music);
  const speakers = new Map<Person, Speaker>(invited.map((guest) => [guest, talk.add(voiceOf(guest.id))]));
  // Keeps the order in which guests sat down. Somebody who returns is added at the end, so the
  // first key is whoever has been seated longest.
  const stops = new Map<Person, () => void>();
  lives.relay.play(seatStream(room, hostSeat), talk.host!);
  for (const guest of invited) sitDown(guest);

  function sitDown(guest: Person): void {
    // Goes through a request like a real user's. The seat's index is only known after it is
    // accepted.
    seats.review(seats.ask(guest).id, true);
    stops.set(guest, lives.relay.play(seatStream(room, seats.of(guest)!.index), speakers.get(guest)!));
  }

  function standUp(guest: Person): void {
    rooms.freeSeat(room, guest, 'left');
    stops.get(guest)?.();
    stops.delete(guest);
  }

  /**
   * Chooses which guest speaks next, often the same one again. Listening guests sometimes turn off their microphone.
   */
  function takeTurn(isHosts: boolean): void {
    const seated = invited.filter((guest) => stops.has(guest));
    const last = seated.find((guest) => speakers.get(guest)!.sentence !== undefined);
    const next = isHosts || Math.random() < chance.silence ? undefined : pickRandom(seated);
    // The last speaker goes on in at least 45% of the turns in which a guest speaks, since the
    // random pick can fall on them too.
    const speaks = next && last && Math.random() < chance.goingOn ? last : next;
    for (const guest of seated) {
      const speaker = speakers.get(guest)!;
      const seat = seats.of(guest);
      // Guests without a sentence stop talking, so at most one guest speaks at a time.
      speaker.sentence = guest === speaks ? Math.floor(Math.random() * 1000) : undefined;
      // Whoever speaks needs an open microphone. A listening guest's is switched over, which also
      // turns it on again later.
      if (seat && guest === speaks) seat.microphoneEnabled = true;
      else if (seat && Math.random() < chance.muting) seat.microphoneEnabled = !seat.microphoneEnabled;
    }
  }

  /** Accepts requests for a seat. If all are taken, a simulated guest leaves theirs. */
  function look(): void {
    // Clears up after guests who are no longer simulated or whose seat was freed elsewhere. A map
    // allows deleting keys during this loop.
    for (const guest of stops.keys()) if (!isSimulated(service, guest) || !seats.of(guest)) standUp(guest);
    if (!service.audience || !isSimulated(service, person)) return;
    const [request] = seats.pending;
    if (!request) {
      // Only those who left by themselves return, not those who were removed.
      const away = invited.find(
        (guest) => isSimulated(service, guest) && seats.requests.get(guest.id)?.status === 'left',
      );
      // Leaves one seat free for real users.
      if (away && seats.taken.length < seatCount - 1 && Math.random() < chance.comingBack) sitDown(away);
      return;
    }
    if (clock.now() - request.createdAt < timeToAccept) return;
    const [leaving] = stops.keys();
    // The seat has to be free before the request is accepted. If no simulated guest is left to
    // give way, the request stays pending.
    if (seats.taken.length >= seatCount) {
      if (!leaving) return;
      standUp(leaving);
    }
    seats.review(request.id, true);
    const [firstName = ''] = request.person.displayName.split(' ');
    // The replacement is a function because `$` has a special meaning in a replacement string, and
    // names may contain it.
    const text = pickRandom(welcomes).replace('{0}', () => firstName.slice(0, 20));
    lives.addMessage(room, { type: 'chat', text, person });
  }

  // The timers go on after the live has ended, so each one checks for that.
  clock.every(tick, () => {
    if (!room.ended) look();
  });
  clock.every(listenersMove, () => {
    if (!room.ended) moveCrowd(lives, room, listeners);
  });
  lives.ended.subscribe((ended) => ended === room && talk.stop());
}

/** Starts at 1, because new users sign in as the first sample person. */
function others({ lives }: AudioRooms, index: number, host: Person): Person[] {
  // Spreads the numbers over 1 to `sampleCount - 1`. The second room, with index 1, starts with 8,
  // 11 and 14.
  return Array.from({ length: crowdSize }, (_, place) => 1 + ((index * 7 + place * 3) % (sampleCount - 1)))
    .map((place) => lives.service.people.get(sampleId(place)))
    .filter((person) => person !== host);
}
