import type { Session } from '../accounts/sessions.ts';
import { timeText } from '../clock.ts';
import { earnedPerDiamond, type Reward } from '../gifts/giving.ts';
import { coinText } from '../money/wallets.ts';
import type { Person } from '../people/people.ts';
import type { MediaLink } from './relay/media_link.ts';
import { personView, RoomEvents, type SentGift } from './room_events.ts';
import { type HostBans, RoomModeration } from './safety/moderation_rules.ts';

type LiveSource = 'camera' | 'mobile_screen' | 'studio' | 'audio';

export interface RoomDetails {
  id: string;
  title: string;
  category: string;
  source: LiveSource;
  host: Person;
  gameName?: string;
  coverUrl?: string;
}

/** A user's visit, from joining to leaving. Each window has its own. */
export interface Peer {
  id: string;
  person: Person;
  publishes: boolean;
  joinedAt: number;
  seenAt: number;
  /** The user's seat in an audio room. */
  seat?: number;
  media?: MediaLink;
  /** The session of the latest request for this visit. The visit ends with it. */
  session?: Session;
  /** Whether this is a simulated viewer, who keeps a real host company. */
  isInvented?: boolean;
}

/** The simulated audience of a sample live. */
interface Crowd {
  count: number;
  people: Person[];
}

const shownParticipants = 50;

export class Room {
  readonly events = new RoomEvents();
  private readonly peerList = new Map<string, Peer>();
  readonly peers: ReadonlyMap<string, Peer> = this.peerList;
  readonly visitors = new Set<string>();
  /** The diamonds that each user has given in this live. */
  readonly supporters = new Map<Person, bigint>();
  status: 'preparing' | 'live' | 'ended' = 'preparing';
  startedAt?: number;
  endedAt?: number;
  endReason?: string;
  /** The time limit of lives in the public demonstration. */
  trial?: { endsAt: number; maxLiveSeconds: number };
  highlight?: { startsAt: string; expiresAt: string };
  crowd?: Crowd;
  hostSeenAt: number;
  likeCount = 0;
  giftCount = 0;
  /** What the host earns with gifts. */
  rewardMode: Reward = 'coins';
  earnedDiamonds = 0n;
  peak = 0;
  readonly moderation: RoomModeration;
  /** Cached, because each heartbeat of each viewer needs them. */
  private cachedViewers?: Person[];

  constructor(
    readonly details: RoomDetails,
    hostBans: HostBans,
    private readonly now: () => number,
  ) {
    this.moderation = new RoomModeration(details.host.id, hostBans, now);
    this.hostSeenAt = now();
  }

  get id(): string {
    return this.details.id;
  }

  get host(): Person {
    return this.details.host;
  }

  get ended(): boolean {
    return this.status === 'ended';
  }

  get publisher(): Peer | undefined {
    return [...this.peers.values()].find(({ publishes }) => publishes);
  }

  get viewers(): readonly Person[] {
    if (!this.cachedViewers) {
      const visits = [...this.peers.values()].filter(({ person }) => person.id !== this.host.id);
      this.cachedViewers = [...new Map(visits.map(({ person }) => [person.id, person])).values()];
    }
    return this.cachedViewers;
  }

  get viewerCount(): number {
    return this.viewers.length + (this.crowd?.count ?? 0);
  }

  get peakViewers(): number {
    return Math.max(this.peak, this.viewerCount);
  }

  get uniqueViewers(): number {
    return Math.max(this.visitors.size, this.peakViewers);
  }

  get participants(): Person[] {
    const viewers = this.viewers.slice(0, shownParticipants);
    return this.crowd ? [...new Set([...viewers, ...this.simulatedViewers])].slice(0, shownParticipants) : viewers;
  }

  /** The simulated viewers: those of a sample live who weren't removed, or those who keep a real host company. */
  get simulatedViewers(): Person[] {
    if (this.crowd) return this.crowd.people.filter(({ id }) => !this.moderation.refusalOf(id));
    return [...this.peers.values()].flatMap(({ person, isInvented }) => (isInvented ? [person] : []));
  }

  get receivedDiamonds(): bigint {
    return [...this.supporters.values()].reduce((sum, diamonds) => sum + diamonds, 0n);
  }

  /** Users by the diamonds they gave, highest first. */
  get ranking(): { person: Person; diamonds: bigint }[] {
    return [...this.supporters]
      .map(([person, diamonds]) => ({ person, diamonds }))
      .sort((a, b) => (a.diamonds === b.diamonds ? 0 : a.diamonds > b.diamonds ? -1 : 1));
  }

  addPeers(...peers: Peer[]): void {
    for (const peer of peers) {
      this.peerList.set(peer.id, peer);
      if (peer.person.id !== this.host.id) this.visitors.add(peer.person.id);
    }
    this.cachedViewers = undefined;
    this.updatePeak();
  }

  removePeer({ id }: Peer): void {
    this.peerList.delete(id);
    this.cachedViewers = undefined;
  }

  updatePeak(): void {
    this.peak = this.peakViewers;
  }

  addGift(person: Person, gift: SentGift): void {
    this.giftCount += gift.quantity;
    const diamonds = BigInt(gift.diamonds) * BigInt(gift.quantity);
    this.supporters.set(person, (this.supporters.get(person) ?? 0n) + diamonds);
  }

  view() {
    const { host, gameName, coverUrl, ...details } = this.details;
    return {
      ...details,
      ...(gameName && { gameName }),
      ...(coverUrl && { coverUrl }),
      ...(this.highlight && { highlight: this.highlight }),
      ...(this.endReason && { endReason: this.endReason }),
      ...(this.trial && { demo: this.trialView(this.trial) }),
      status: this.status,
      host: personView(host),
      mediaProvider: 'orvik',
      ...this.figures(),
      startedAt: timeText(this.startedAt),
      endedAt: timeText(this.endedAt),
    };
  }

  private trialView({ endsAt, maxLiveSeconds }: { endsAt: number; maxLiveSeconds: number }) {
    return { kind: 'visitor_trial', maxLiveSeconds, endsAt: timeText(endsAt), serverNow: timeText(this.now()) };
  }

  /** The numbers that change while a live is running. */
  figures() {
    return {
      viewerCount: this.viewerCount,
      peakViewers: this.peakViewers,
      uniqueViewers: this.uniqueViewers,
      giftCount: this.giftCount,
      receivedDiamonds: `${this.receivedDiamonds}`,
      earnedDiamonds: `${this.earnedDiamonds}`,
      earnedCoins: coinText(this.rewardMode === 'coins' ? this.receivedDiamonds * earnedPerDiamond : 0n),
      rewardMode: this.rewardMode,
    };
  }

  summary() {
    const { viewerCount: _, rewardMode: __, ...figures } = this.figures();
    const durationSeconds = Math.floor(((this.endedAt ?? 0) - (this.startedAt ?? this.endedAt ?? 0)) / 1000);
    return { ...figures, durationSeconds };
  }
}
