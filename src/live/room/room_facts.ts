import { readInstant } from '../../data/instant.ts';
import { isJsonMap, type JsonMap, jsonAmount, jsonList, jsonMap, jsonText, newestEventId } from '../../data/json.ts';
import { GiftPlaybackQueue } from '../../gifts/playing/gift_queue.ts';
import { FrameAvatars } from '../../people/known_frames.ts';
import { LiveMessage } from '../../people/live_message.ts';
import { LivePerson } from '../../people/live_person.ts';
import { parseSvipArrival, type SvipArrivalQueue } from '../../svip/arrivals/when_arrivals_show.ts';
import type { RoomChat } from '../chat/room_chat.ts';
import type { GiftCatalog } from '../gifts/gifts_on_offer.ts';
import type { LiveLikeEffectFeed } from '../likes/hearts/received_hearts.ts';
import type { LiveCore } from './live_core.ts';
import { LiveRoom } from './live_room.ts';

interface FactTakers {
  readonly chat: RoomChat;
  readonly likeEffects: LiveLikeEffectFeed;
  readonly giftCatalog: GiftCatalog;
  readonly giftPlayback: GiftPlaybackQueue;
  readonly svipArrivals: SvipArrivalQueue;
}

/**
 * What is known of a live beside the live itself: who is there, the own balance, warnings, how it went. It lays the
 * back-end's room objects over all state of the live. They come from polls, heartbeats, socket frames and answers, whole
 * or in part: what isn't in one stays as it was. Neither notifies nor asks anything itself.
 */
export class RoomFacts {
  participants: readonly LivePerson[] = [];
  balance = 0n;
  /** Until then nobody is told that they have nothing. */
  balanceIsKnown = false;
  /** Decimal text. */
  coinBalance: string | undefined;
  safety: JsonMap = {};
  summary: JsonMap | undefined;
  /** The last gift handed to playback. Absent until the first answer with gifts. */
  giftAfter: string | undefined;

  /** The user's own arrival from the join answer: shown once the room stands, not with the first events. */
  private ownArrival: JsonMap | undefined;

  constructor(
    private readonly core: LiveCore,
    private readonly to: FactTakers,
  ) {}

  apply(object: JsonMap, { animateGifts = false } = {}): void {
    const { chat, likeEffects, giftCatalog } = this.to;
    const fromSocket = object.type === 'messages';
    if (!chat.hasFloor && !fromSocket) {
      chat.setFloor(newestEventId([object.cursor, ...jsonList(object.messages).map((entry) => jsonMap(entry).id)]));
    }
    chat.applyPresence(object);
    const hearts = likeEffects.snapshot(object, readInstant(object.serverTime) ?? this.core.serverNow);

    if (isJsonMap(object.safety)) {
      this.safety = { ...object.safety };
      this.core.features.hostPhotoChecks.sync();
    }
    if (isJsonMap(object.moderation)) chat.moderation = { ...object.moderation };
    if (isJsonMap(object.summary)) this.summary = { ...object.summary };
    if (isJsonMap(object.live)) {
      this.core.room = this.core.room?.merged(object.live) ?? new LiveRoom(object.live);
      if (isJsonMap(object.live.host)) this.tellLooks(this.core.room.host);
    }
    if (Array.isArray(object.participants)) {
      this.participants = object.participants.map((person) => new LivePerson(jsonMap(person)));
      for (const person of this.participants) this.tellLooks(person);
    }
    if (Array.isArray(object.gifts)) giftCatalog.apply(object);
    if (isJsonMap(object.wallet)) this.applyWallet(object.wallet);

    if (Array.isArray(object.messages)) {
      this.applyArrivals(object.messages, animateGifts || fromSocket);
      // Gifts play from `giftEffects`. A frame of the socket has neither: the next answer brings its gifts, and one that
      // the queue had seen here, without playing it, would never play. Only an answer without the list has them here.
      const playsGifts = 'cursor' in object && !('giftEffects' in object);
      this.applyMessages(object.messages, playsGifts, animateGifts);
    }
    if (Array.isArray(object.giftEffects)) this.applyGiftEffects(object.giftEffects, animateGifts);
    chat.advanceCursor(object.cursor);
    chat.announce(hearts);
    if ('pk' in object || 'duo' in object) this.core.features.battles.apply(object);
  }

  /** Keeps the join answer's arrival when it is the user's own. */
  holdOwnArrival(arrival: unknown): void {
    this.ownArrival = parseSvipArrival(arrival)?.user.id === this.core.userId ? jsonMap(arrival) : undefined;
  }

  showOwnArrival(): void {
    const arrival = this.ownArrival;
    this.ownArrival = undefined;
    if (arrival) this.to.svipArrivals.observeBatch([arrival], true);
  }

  private applyWallet(wallet: JsonMap): void {
    this.balance = jsonAmount(wallet.balance);
    this.balanceIsKnown = true;
    this.coinBalance = jsonText(jsonMap(wallet.coins).balance) ?? this.coinBalance;
  }

  /** Everybody comes with what they wear now: whoever changes it is seen so at once, wherever they are on the screen. */
  private tellLooks({ id, frameKnown, frame }: LivePerson): void {
    if (id && frameKnown) FrameAvatars.tell(this.core.api, id, frame);
  }

  private applyArrivals(messages: readonly unknown[], animate: boolean): void {
    const ownId = this.ownArrival && jsonText(this.ownArrival.id);
    const events = messages.filter(isJsonMap).filter((event) => {
      if (ownId !== undefined && jsonText(event.id) === ownId) return false;
      return event.type !== 'arrival' || this.to.chat.isOfVisit(event.id);
    });
    this.to.svipArrivals.observeBatch(events, animate);
  }

  private applyMessages(messages: readonly unknown[], playsGifts: boolean, animate: boolean): void {
    for (const entry of messages) {
      const message = new LiveMessage(jsonMap(entry));
      this.tellLooks(message.user);
      this.to.chat.add(message);
      if (playsGifts) this.to.giftPlayback.observe(message, animate, { now: this.core.serverNow });
    }
  }

  private applyGiftEffects(effects: readonly unknown[], animate: boolean): void {
    const received = effects.map((effect) => new LiveMessage(jsonMap(effect)));
    for (const message of received.sort(GiftPlaybackQueue.compareReceipts)) {
      const id = jsonAmount(message.id);
      if (this.giftAfter !== undefined && id <= jsonAmount(this.giftAfter)) continue;
      // What the full queue refuses stays above the cursor and comes again with the next answer.
      const taken = this.to.giftPlayback.observe(message, animate, { ordered: true, now: this.core.serverNow });
      if (!taken) break;
      this.giftAfter = String(id);
    }
    this.giftAfter ??= '0';
  }
}
