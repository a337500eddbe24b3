import type { OrvikApi } from '../../data/api.ts';
import type { JsonMap } from '../../data/json.ts';
import type { GiftOrder } from '../gifts/room_gift_sending.ts';
import type { LiveLikeEffectFeed } from '../likes/like_feed.ts';
import { createRoomMedia } from '../media/room_media.ts';
import { createRoomPublishing } from '../start/room_publishing.ts';
import type {
  LiveGift,
  LiveGiftAttempt,
  LiveGiftCategory,
  LiveMessage,
  LivePerson,
  LiveRoom,
  LiveSupporter,
} from './live_models.ts';
import type { LiveCoverImage, LiveVideoView } from './live_parts.ts';
import { type LiveRoomSources, LiveRoomSpine } from './live_room_spine.ts';

const deviceSources: LiveRoomSources = {
  createMedia: createRoomMedia,
  createPublishing: createRoomPublishing,
  openSocket: (address) => new WebSocket(address),
};

/**
 * One live as one user has it, watching or hosting. The screens listen to it, read it and send every action to it. This
 * is its face: the names that the screens use, handed on to the part that does the work.
 */
export class LiveController extends LiveRoomSpine {
  constructor(api: OrvikApi, userId: string, sources: Partial<LiveRoomSources> = {}) {
    super(api, userId, { ...deviceSources, ...sources });
  }

  /** The host is asked before leaving, because the live ends for everybody. */
  get leavingEndsLive(): boolean {
    return this.isOpen && this.hosting && this.phase !== 'ended' && !this.ending;
  }

  /** A viewer in the live of somebody else: there is a host to follow and to send likes to. */
  get watchesSomebody(): boolean {
    return !this.hosting && this.room !== undefined && this.room.host.id !== this.userId;
  }

  get audioOnly(): boolean {
    return this.room?.audioOnly ?? false;
  }

  get screenSharing(): boolean {
    return this.publishing.screenLive || (this.room?.fromMobileScreen ?? false);
  }

  refresh(options?: { heartbeat?: boolean }): Promise<void> {
    return this.sync.refresh(options);
  }

  // The room's state

  get participants(): readonly LivePerson[] {
    return this.events.participants;
  }

  get balance(): bigint {
    return this.events.balance;
  }

  get coinBalance(): string | undefined {
    return this.events.coinBalance;
  }

  get safety(): JsonMap {
    return this.events.safety;
  }

  get summary(): JsonMap | undefined {
    return this.events.summary;
  }

  get inDuo(): boolean {
    return this.features.battles?.inDuo ?? false;
  }

  get duoPartner(): LiveRoom | undefined {
    return this.features.battles?.duoPartner;
  }

  // Chat

  get messages(): readonly LiveMessage[] {
    return this.chat.messages;
  }

  get sendingChat(): boolean {
    return this.chat.sending;
  }

  get chatMuted(): boolean {
    return this.chat.muted;
  }

  get canModerate(): boolean {
    return this.chat.canModerate;
  }

  canAnimateChat(message: LiveMessage): boolean {
    return this.chat.canAnimate(message);
  }

  /** The same text after a failure travels under the same key, so it is never written twice. */
  sendChat(text: string, idempotencyKey?: string): Promise<void> {
    return this.chat.send(text, idempotencyKey);
  }

  // Likes

  get likeEffects(): LiveLikeEffectFeed {
    return this.likes.feed;
  }

  get canLike(): boolean {
    return this.likes.canLike;
  }

  sendLike(): void {
    this.likes.send();
  }

  // Host, supporters and gifts

  get supporters(): readonly LiveSupporter[] {
    return this.social.supporters;
  }

  get following(): boolean {
    return this.social.following;
  }

  get followBusy(): boolean {
    return this.social.followBusy;
  }

  get hourlyRankingEnabled(): boolean {
    return this.social.hourlyRankingEnabled;
  }

  get sevenDayRankingEnabled(): boolean {
    return this.social.sevenDayRankingEnabled;
  }

  toggleFollow(): Promise<void> {
    return this.social.toggleFollow();
  }

  refreshSocial(options?: { force?: boolean }): Promise<void> {
    return this.social.refresh(options);
  }

  get gifts(): readonly LiveGift[] {
    return this.catalog.gifts;
  }

  get giftCategories(): readonly LiveGiftCategory[] {
    return this.catalog.categories;
  }

  refreshGiftCatalog(): Promise<void> {
    return this.catalog.refresh();
  }

  get giftAttempt(): LiveGiftAttempt | undefined {
    return this.giftSending.attempt;
  }

  get sendingGift(): boolean {
    return this.giftSending.sending;
  }

  get receivedGifts(): readonly LiveMessage[] {
    return this.giftSending.received;
  }

  sendGift(order: GiftOrder): Promise<void> {
    return this.giftSending.send(order);
  }

  // Sound, picture and their switches

  get soundEnabled(): boolean {
    return this.media.soundEnabled;
  }

  get soundStarting(): boolean {
    return this.media.soundStarting;
  }

  get microphoneEnabled(): boolean {
    return this.media.microphoneEnabled;
  }

  get cameraEnabled(): boolean {
    return this.media.cameraEnabled;
  }

  get frontCamera(): boolean {
    return this.media.frontCamera;
  }

  get hasVideo(): boolean {
    return this.media.hasVideo;
  }

  get localStream(): MediaStream | undefined {
    return this.media.localStream;
  }

  videoView(cover: boolean): LiveVideoView {
    return this.media.videoView(cover);
  }

  toggleSound(): void {
    this.media.toggleSound();
  }

  toggleMicrophone(): void {
    this.media.toggleMicrophone();
  }

  toggleCamera(): void {
    this.media.toggleCamera();
  }

  switchCamera(): Promise<void> {
    return this.media.switchCamera();
  }

  muteForPrivateCall(video?: boolean): Promise<void> {
    return this.media.muteForPrivateCall(video);
  }

  // Starting a live

  get starting(): boolean {
    return this.publishing.starting;
  }

  get liveElsewhere(): string | undefined {
    return this.publishing.liveElsewhere;
  }

  prepareCamera(): Promise<void> {
    return this.publishing.prepareCamera();
  }

  publish(title: string, category: string): Promise<boolean> {
    return this.publishing.publish(title, category);
  }

  publishAudio(title: string): Promise<boolean> {
    return this.publishing.publishAudio(title);
  }

  publishScreen(live: { title: string; gameName: string; coverImage?: LiveCoverImage }): Promise<boolean> {
    return this.publishing.publishScreen(live);
  }
}
