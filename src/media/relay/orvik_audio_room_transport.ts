import { logStep } from '../../toolkit/step_log.ts';
import type { AudioRoomCapture } from '../audio_room/audio_room_capture.ts';
import { AudioRoomTransport } from '../audio_room/audio_room_transport.ts';
import { PlayedVoices } from '../audio_room/played_voices.ts';
import type { LiveMediaConfig } from '../media_config.ts';
import type { AudioRoomPlayback, MediaSwitches } from '../media_transport.ts';
import { type NativeRtcAudioLease, NativeRtcAudioSessions } from '../native_audio_sessions.ts';
import { type ExchangeOffer, RelayLink } from './relay_link.ts';

const seats = [0, 1, 2, 3];
const levelInterval = 500;

/**
 * An audio room over our own relay. One connection sends the user's voice and receives a track for each other seat,
 * occupied or not, so that a new speaker needs no new connection.
 */
export class OrvikAudioRoomTransport extends AudioRoomTransport {
  /** An empty room doesn't count as playing, because only a voice shows whether the browser allows sound. */
  private readonly voices = new PlayedVoices<number>(() => this.changed(), false);
  private link: RelayLink | undefined;
  private lease: NativeRtcAudioLease | undefined;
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
    return this.voices.playback;
  }

  async connect(config: LiveMediaConfig, { microphone, sound }: MediaSwitches): Promise<void> {
    this.config = config;
    this.voices.begin(sound);
    const lease = await NativeRtcAudioSessions.shared.acquire();
    if (this.closed) return void lease.release();
    this.lease = lease;
    if (config.publisher) await this.capture?.setMicrophone(this.microphone ?? microphone);
    if (this.closed) return;
    const others = seats.filter((seat) => seat !== this.ownSeat);
    const link = new RelayLink(config.publisher ? this.capture?.stream : undefined, {
      received: others.map(() => 'audio'),
      take: (stream) => this.handleStream(stream),
    });
    this.link = link;
    link.subscribe(() => this.linkChanged(link));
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
      this.lost();
      return;
    }
    this.state = link.state;
    this.message = undefined;
    this.changed();
  }

  /** The relay names each stream after its seat. */
  private handleStream(stream: MediaStream): void {
    const seat = Number(/^audio-seat-([0-3])$/.exec(stream.id)?.[1] ?? Number.NaN);
    if (this.closed || Number.isNaN(seat) || seat === this.ownSeat) return;
    this.voices.play(seat, stream);
  }

  setOutput(enabled: boolean): Promise<boolean> {
    return this.voices.setOutput(enabled);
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
        // Firefox reports no volume for the user's own voice.
        const level = Number(report.audioLevel ?? (report.type === 'media-source' ? this.capture?.level : undefined));
        if (userId === undefined || !Number.isFinite(level)) continue;
        levels.set(userId, Math.max(Math.min(Math.max(level, 0), 1), levels.get(userId) ?? 0));
      }
      this.levels.value = levels;
    } catch (error) {
      logStep('audio room: volumes not read', error);
    } finally {
      this.readingLevels = false;
    }
  }

  private seatOf({ type, kind, trackIdentifier }: { type: string; kind?: string; trackIdentifier?: string }) {
    if (kind !== 'audio') return undefined;
    if (type === 'media-source') return this.capture?.microphoneAudible ? this.ownSeat : undefined;
    // Browsers give received tracks their own ids, so the seat is found by the stream.
    return this.voices.seatOf(trackIdentifier);
  }

  private speakerOf(seat: number | undefined): string | undefined {
    if (seat === undefined) return undefined;
    const userId = this.config.audioSpeakers.find(({ slot }) => slot === seat)?.userId;
    return typeof userId === 'string' && userId !== '' ? userId : undefined;
  }

  async close(): Promise<void> {
    if (this.closed) return;
    this.closed = true;
    clearInterval(this.levelTimer);
    const { link, lease } = this;
    this.link = undefined;
    this.lease = undefined;
    link?.close();
    this.voices.close();
    this.clearListeners();
    this.capture?.close();
    await lease?.release();
  }
}
