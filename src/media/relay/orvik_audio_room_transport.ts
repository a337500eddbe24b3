import { logStep } from '../../toolkit/step_log.ts';
import type { AudioRoomCapture } from '../audio_room/audio_room_capture.ts';
import { AudioRoomTransport } from '../audio_room/audio_room_transport.ts';
import { PlayedVoice } from '../audio_room/played_voice.ts';
import { type NativeRtcAudioLease, NativeRtcAudioSessions } from '../audio_sessions.ts';
import type { LiveMediaConfig } from '../media_config.ts';
import type { AudioRoomPlayback, MediaSwitches } from '../media_transport.ts';
import { type ExchangeOffer, RelayLink } from './relay_link.ts';

const seats = [0, 1, 2, 3];
const levelInterval = 500;

/**
 * An audio room over the own relay: one connection, which sends the own voice and receives one track for each other seat,
 * occupied or not, so that nobody who sits down needs a new one.
 */
export class OrvikAudioRoomTransport extends AudioRoomTransport {
  private gate: AudioRoomPlayback = 'muted';
  private readonly voices = new Map<number, PlayedVoice>();
  private link: RelayLink | undefined;
  private lease: NativeRtcAudioLease | undefined;
  private soundWanted = false;
  /** Of two quick switches only the newer one's result counts. */
  private switches = 0;
  private levelTimer: ReturnType<typeof setInterval> | undefined;
  private readingLevels = false;

  constructor(
    capture: AudioRoomCapture | undefined,
    private readonly iceServers: RTCIceServer[],
    private readonly exchange: ExchangeOffer,
  ) {
    super(capture);
  }

  override get playback(): AudioRoomPlayback {
    return this.gate;
  }

  async connect(config: LiveMediaConfig, { microphone, sound }: MediaSwitches): Promise<void> {
    this.config = config;
    this.soundWanted = sound;
    this.gate = sound ? 'pending' : 'muted';
    const lease = await NativeRtcAudioSessions.shared.acquire();
    if (this.closed) return void lease.release();
    this.lease = lease;
    if (config.publisher) await this.capture?.setMicrophone(microphone);
    if (this.closed) return;
    const others = seats.filter((seat) => seat !== this.ownSeat);
    const link = new RelayLink(config.publisher ? this.capture?.stream : undefined, {
      received: others.map(() => 'audio'),
      take: (stream) => this.take(stream),
    });
    this.link = link;
    link.addListener(() => this.linkChanged(link));
    await link.open(this.iceServers, this.exchange);
    if (this.closed) return;
    this.levelTimer = setInterval(() => void this.readLevels(), levelInterval);
  }

  private get ownSeat(): number | undefined {
    return this.config.publisher ? this.config.audioSeat : undefined;
  }

  private linkChanged(link: RelayLink): void {
    if (this.closed || link !== this.link) return;
    if (link.state === 'failed') {
      this.failed();
      return;
    }
    this.state = link.state;
    this.message = undefined;
    this.changed();
  }

  /** The relay names each stream after its seat. */
  private take(stream: MediaStream): void {
    const seat = Number(/^audio-seat-([0-3])$/.exec(stream.id)?.[1] ?? Number.NaN);
    if (this.closed || Number.isNaN(seat) || seat === this.ownSeat) return;
    this.voices.get(seat)?.close();
    const voice = new PlayedVoice(stream);
    this.voices.set(seat, voice);
    const current = this.switches;
    void voice.play(this.soundWanted).then((plays) => {
      if (this.closed || current !== this.switches || this.voices.get(seat) !== voice) return;
      if (this.soundWanted && !plays) this.block();
      else this.confirm();
    });
  }

  async setOutput(enabled: boolean): Promise<boolean> {
    if (this.closed) return false;
    const current = ++this.switches;
    this.soundWanted = enabled;
    const voices = [...this.voices.values()];
    const switching = Promise.all(voices.map((voice) => voice.play(enabled)));
    this.confirm();
    const results = await switching;
    if (this.closed || current !== this.switches) return false;
    if (enabled && voices.some((voice, index) => !results[index] && !voice.closed)) {
      this.block();
      return false;
    }
    this.confirm();
    return !enabled || this.gate === 'playing';
  }

  /** What was asked for is in force once every voice plays; a room without any has yet to prove it. */
  private confirm(): void {
    const voices = [...this.voices.values()];
    const allPlay = voices.length > 0 && voices.every(({ playing }) => playing);
    this.publish(!this.soundWanted ? 'muted' : allPlay ? 'playing' : 'pending');
  }

  /** The browser lets nobody be heard before a touch: all are silent until somebody asks again. */
  private block(): void {
    this.switches++;
    this.soundWanted = false;
    for (const voice of this.voices.values()) void voice.play(false);
    this.publish('blocked');
  }

  private publish(playback: AudioRoomPlayback): void {
    if (this.closed || playback === this.gate) return;
    this.gate = playback;
    this.notify();
  }

  private async readLevels(): Promise<void> {
    const { link } = this;
    const connection = link?.peer?.connection;
    if (this.readingLevels || !connection) return;
    this.readingLevels = true;
    try {
      const reports = [...(await connection.getStats()).values()];
      if (this.closed || link !== this.link) return;
      const levels = new Map<string, number>();
      for (const report of reports) {
        const userId = this.speakerOf(this.seatOf(report));
        const level = Number(report.audioLevel);
        if (userId === undefined || !Number.isFinite(level)) continue;
        levels.set(userId, Math.max(Math.min(Math.max(level, 0), 1), levels.get(userId) ?? 0));
      }
      this.levels.value = levels;
    } catch (error) {
      logStep('audio room: no levels', error);
    } finally {
      this.readingLevels = false;
    }
  }

  private seatOf({ type, kind, trackIdentifier }: { type: string; kind?: string; trackIdentifier?: string }) {
    if (kind !== 'audio') return undefined;
    if (type === 'media-source') return this.capture?.microphoneAudible ? this.ownSeat : undefined;
    // Browsers give received tracks names of their own: the seat is that of the stream.
    return [...this.voices].find(([, voice]) => voice.trackId === trackIdentifier)?.[0];
  }

  private speakerOf(seat: number | undefined): string | undefined {
    if (seat === undefined) return undefined;
    const userId = this.config.audioSpeakers.find(({ slot }) => slot === seat)?.userId;
    return typeof userId === 'string' && userId !== '' ? userId : undefined;
  }

  async close(): Promise<void> {
    if (this.closed) return;
    this.closed = true;
    this.switches++;
    clearInterval(this.levelTimer);
    const { link, lease } = this;
    this.link = undefined;
    this.lease = undefined;
    link?.close();
    for (const voice of this.voices.values()) voice.close();
    this.voices.clear();
    this.clearListeners();
    await Promise.allSettled([this.capture?.close(), lease?.release()]);
  }
}
