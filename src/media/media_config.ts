import { connectionFailure } from '../data/api_failure.ts';
import { readInstant } from '../data/instant.ts';
import { isJsonMap, type JsonMap, jsonList, jsonMap, jsonText } from '../data/json.ts';

/** Who transports a room's media. The names are values of `provider` in the media map. */
const liveMediaProviders = ['orvik', 'livekit', 'agora', 'zego'] as const;
export type LiveMediaProvider = (typeof liveMediaProviders)[number];

const text = (value: unknown): string => jsonText(value) ?? '';

/**
 * The media map that the back-end sends for one session: the provider and the credentials for it. A vendor needs all
 * fields, our own relay only `provider`.
 */
export class LiveMediaConfig {
  readonly values: Readonly<JsonMap>;
  readonly provider: LiveMediaProvider;

  constructor(map: Readonly<JsonMap>) {
    this.values = Object.freeze({ ...map });
    const provider = liveMediaProviders.find((name) => name === map.provider);
    if (!provider || (provider !== 'orvik' && !this.complete)) {
      throw connectionFailure('Esta transmissão está indisponível no momento.');
    }
    this.provider = provider;
  }

  private get complete(): boolean {
    const { role } = this.values;
    return (
      this.roomId !== '' &&
      this.identity !== '' &&
      this.token !== '' &&
      (role === 'publisher' || role === 'viewer') &&
      this.expiresAt !== undefined
    );
  }

  get publisher(): boolean {
    return this.values.role === 'publisher';
  }

  /** When the authorisation expires, as a timestamp. */
  get expiresAt(): number | undefined {
    return readInstant(this.values.expiresAt);
  }

  get token(): string {
    return text(this.values.token);
  }

  get appId(): string {
    return text(this.values.appId);
  }

  get channel(): string {
    return jsonText(this.values.channel) ?? this.roomId;
  }

  get uid(): number {
    return this.integer('uid');
  }

  get url(): string {
    return text(this.values.url);
  }

  get identity(): string {
    return text(this.values.identity);
  }

  get roomId(): string {
    return text(this.values.roomId);
  }

  get streamId(): string {
    return text(this.values.streamId);
  }

  get hostIdentity(): string {
    return text(this.values.hostIdentity);
  }

  get hostStreamId(): string {
    return text(this.values.hostStreamId);
  }

  get multiRoomEnabled(): boolean {
    return this.values.multiRoomEnabled === true;
  }

  get captureSource(): 'camera' | 'screen' | 'audio' {
    const source = this.values.captureSource;
    return source === 'screen' || source === 'audio' ? source : 'camera';
  }

  get screenCapture(): boolean {
    return this.captureSource === 'screen';
  }

  get audioOnly(): boolean {
    return this.captureSource === 'audio';
  }

  get revision(): number {
    return this.integer('revision');
  }

  /** The part for audio rooms: the user's seat and who may be heard. */
  get audio(): JsonMap {
    return jsonMap(this.values.audio);
  }

  get audioSeat(): number | undefined {
    const seat = this.audio.seatIndex;
    return Number.isInteger(seat) ? (seat as number) : undefined;
  }

  /** The id of the request that led to the user's seat. Hosts have none. */
  get seatRequestId(): string | undefined {
    return jsonText(this.audio.mySeatRequestId) || undefined;
  }

  get audioSpeakers(): JsonMap[] {
    return jsonList(this.audio.speakers).filter(isJsonMap).map(jsonMap);
  }

  /** Whether a renewed map belongs to this session: only token and expiry may differ. */
  sameSession(other: LiveMediaConfig): boolean {
    return (
      this.provider === other.provider &&
      this.revision === other.revision &&
      this.roomId === other.roomId &&
      this.identity === other.identity &&
      this.publisher === other.publisher &&
      this.captureSource === other.captureSource &&
      this.audioSeat === other.audioSeat &&
      this.appId === other.appId &&
      this.url === other.url &&
      this.channel === other.channel &&
      this.uid === other.uid &&
      (this.values.hostUid ?? undefined) === (other.values.hostUid ?? undefined) &&
      this.streamId === other.streamId &&
      this.hostIdentity === other.hostIdentity &&
      this.hostStreamId === other.hostStreamId &&
      this.multiRoomEnabled === other.multiRoomEnabled
    );
  }

  private integer(key: string): number {
    const value = this.values[key];
    if (value === undefined || value === null) return 0;
    // For vendors, 0 means "choose one for me", so a malformed number must not become 0.
    if (typeof value !== 'number') throw new TypeError(`media map: "${key}" is no number`);
    return Math.trunc(value);
  }
}
