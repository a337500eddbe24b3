/*
 * Gives an audio room without a crowd one simulated guest at a time, who asks for a seat, talks
 * once the host has accepted, and leaves after a while. A clock tick looks at each such running
 * room. The `talks` map decides what a look does: with an entry it checks whether the guest stays,
 * without one it searches for a seated listener or lets one ask. Acceptance arrives through the
 * room's seats, so a later tick notices it and starts the voice.
 */
import { isSimulated } from '../../chat/sample_replies.ts';
import type { Person } from '../../people/people.ts';
import type { Room } from '../room.ts';
import { pickRandom } from '../sample_audience.ts';
import { isRudePerson } from '../sample_audience_lines.ts';
import type { AudioRooms } from './audio_rooms.ts';
import { seatStream } from './seat_media.ts';
import { Talk } from './talk/talk.ts';
import { voiceOf } from './talk/voices.ts';

const tick = 1_000;
/** The average seconds before these events. */
const pace = { asking: 12, leaving: 150 };
/** A guest stays at least this long. */
const minStay = 45_000;
const chanceOfSpeaking = 0.5;

/**
 * Among the simulated listeners of a real host, one asks for a seat. So a host who tries out an audio room alone has a
 * request to answer and a voice to hear.
 */
export function simulateSpeakers(rooms: AudioRooms): void {
  const { lives } = rooms;
  const { service } = lives;
  const talks = new Map<Room, { guest: Person; since: number; stop(): void }>();
  // Turns an average wait into a chance per tick: asking has 1 / 12, so about 8 % each second.
  const happens = (seconds: number) => Math.random() < tick / 1000 / seconds;

  function listen(room: Room, guest: Person): void {
    const seats = rooms.seatsOf(room);
    // Runs at the start of each turn, from the talk's timer. So `speaker`, declared below, is
    // already set when this uses it.
    const talk = new Talk(() => {
      const speaks = Math.random() < chanceOfSpeaking;
      // `Talk` takes the number modulo its 10 sentences, so 437 plays sentence 7.
      speaker.sentence = speaks ? Math.floor(Math.random() * 1000) : undefined;
      const seat = seats.of(guest);
      // A speaking guest needs an open microphone. A silent one keeps it open in 70 % of turns.
      if (seat) seat.microphoneEnabled = speaks || Math.random() < 0.7;
    });
    const speaker = talk.add(voiceOf(guest.id));
    const stopPlaying = lives.relay.play(seatStream(room, seats.of(guest)!.index), speaker);
    const stop = () => {
      stopPlaying();
      talk.stop();
      talks.delete(room);
    };
    talks.set(room, { guest, since: service.clock.now(), stop });
  }

  /** Whether the person is already a host or a speaker in another live. */
  function isHeardElsewhere(person: Person, here: Room): boolean {
    return lives.running().some((room) => {
      if (room === here) return false;
      return room.host === person || (room.details.source === 'audio' && rooms.seatsOf(room).of(person) !== undefined);
    });
  }

  function look(room: Room): void {
    const seats = rooms.seatsOf(room);
    const talking = talks.get(room);
    if (talking) {
      const mayLeave = service.clock.now() - talking.since > minStay;
      // The chance to leave is only drawn after `minStay`. Losing the seat or no longer being
      // simulated ends the talk at once.
      if (seats.of(talking.guest) && isSimulated(service, talking.guest) && !(mayLeave && happens(pace.leaving)))
        return;
      talking.stop();
      rooms.freeSeat(room, talking.guest, 'left');
      return;
    }
    const company = room.simulatedViewers.filter(
      (person) => isSimulated(service, person) && !isRudePerson(person.id) && !lives.isBlocked(room, person),
    );
    // A seated listener without a talk has been accepted since the last look, or had the seat
    // before this process started.
    const seated = company.find((person) => seats.of(person));
    if (seated) {
      listen(room, seated);
      return;
    }
    const strangers = company.filter((person) => !seats.requests.has(person.id) && !isHeardElsewhere(person, room));
    // One open request from the simulated listeners is enough; further ones wait until it is
    // decided.
    const isAsking = seats.pending.some(({ person }) => company.includes(person));
    if (!isAsking && strangers.length > 0 && happens(pace.asking)) seats.ask(pickRandom(strangers));
  }

  service.clock.every(tick, () => {
    if (!service.audience) return;
    for (const room of lives.running()) if (room.details.source === 'audio' && !room.crowd) look(room);
  });
  lives.ended.subscribe((room) => talks.get(room)?.stop());
}
