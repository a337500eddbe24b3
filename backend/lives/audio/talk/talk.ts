import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { opusPackets } from '../../relay/clip.ts';
import type { Source, Viewer } from '../../relay/stream.ts';
import { isHostTurn, sentences, turnSeconds } from './turns.ts';

const packetLength = 20;
const packetsOfTurn = (turnSeconds * 1000) / packetLength;
const samplesOfPacket = 48 * packetLength;
/** After longer delays, playback continues from the current time instead of catching up. */
const maxDelay = 500;
/** An Opus packet with silence. */
const quiet = Buffer.from([0xf8, 0xff, 0xfe]);

const folder = fileURLToPath(new URL('./', import.meta.url));
const recordings = new Map<string, Buffer[]>();

/** Loaded on demand. */
function recording(name: string): Buffer[] {
  const known = recordings.get(name) ?? opusPackets(readFileSync(`${folder}${name}.opus.ivf`));
  recordings.set(name, known);
  return known;
}

/** A simulated guest or host, whose recorded voice is sent to listeners. */
export class Speaker implements Source {
  readonly listeners = new Set<Viewer>();
  /** The sentence of the current turn. Undefined while the speaker is silent. */
  sentence?: number;

  constructor(
    readonly voice: string,
    private readonly talk: Talk,
  ) {}

  viewerCame(viewer: Viewer): void {
    this.listeners.add(viewer);
    this.talk.play();
  }

  viewerLeft(viewer: Viewer): void {
    this.listeners.delete(viewer);
  }

  requestKeyFrame(): void {}
}

/**
 * Plays the simulated voices of a room, in turns. All listeners hear the same. A simulated host speaks over the music,
 * and the guests speak in between, one at a time.
 */
export class Talk {
  readonly host?: Speaker;
  private readonly speakers: Speaker[] = [];
  private packet = 0;
  private startedAt = performance.now();
  private timer?: NodeJS.Timeout;

  /** `nextTurn` chooses the next guest who speaks. It is only called while the room has listeners. */
  constructor(
    private readonly nextTurn: (isHosts: boolean) => void,
    music?: string,
  ) {
    if (music) this.host = this.add(music);
  }

  add(voice: string): Speaker {
    const speaker = new Speaker(voice, this);
    this.speakers.push(speaker);
    return speaker;
  }

  play(): void {
    if (this.timer) return;
    this.startedAt = performance.now() - this.packet * packetLength;
    this.timer = setInterval(() => this.advance(), packetLength / 2).unref();
  }

  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
  }

  private advance(): void {
    if (this.speakers.every(({ listeners }) => listeners.size === 0)) {
      this.stop();
      return;
    }
    const due = () => performance.now() - this.startedAt - this.packet * packetLength;
    if (due() > maxDelay) this.startedAt += due();
    while (due() >= 0) this.send();
  }

  private send(): void {
    const inTurn = this.packet % packetsOfTurn;
    const music = this.host && recording(this.host.voice);
    if (inTurn === 0) this.nextTurn(music ? isHostTurn((this.packet % music.length) / packetsOfTurn) : false);
    for (const speaker of this.speakers) if (speaker.listeners.size > 0) this.sendOf(speaker, inTurn, music);
    this.packet += 1;
  }

  private sendOf(speaker: Speaker, inTurn: number, music: Buffer[] | undefined): void {
    const { sentence, voice, listeners } = speaker;
    const said = sentence === undefined ? quiet : recording(voice)[(sentence % sentences) * packetsOfTurn + inTurn]!;
    const payload = music && speaker === this.host ? music[this.packet % music.length]! : said;
    const timestamp = (this.packet * samplesOfPacket) % 2 ** 32;
    const packet = { sequence: this.packet & 0xffff, timestamp, marker: false, payload };
    for (const { audio } of listeners) audio?.forward(speaker, packet);
  }
}
