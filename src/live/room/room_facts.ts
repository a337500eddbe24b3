import { readInstant } from '../../data/instant.ts';
import { isJsonMap, type JsonMap, jsonAmount, jsonList, jsonMap, jsonText, newestEventId } from '../../data/json.ts';
import { GiftPlaybackQueue } from '../../gifts/playing/gift_queue.ts';
import { LiveMessage } from '../../people/live_message.ts';
import { LivePerson } from '../../people/live_person.ts';
import { OutfitCache } from '../../people/outfit_cache.ts';
import { parseSvipArrival } from '../../svip/arrivals/arrival_queue.ts';
import type { LiveController } from './live_controller.ts';
import { LiveRoom } from './live_room.ts';

/**
 * The state of a live that isn't in `LiveRoom`: participants, balance, warnings and summary. `apply()` takes the room
 * objects of polls, heartbeats, socket messages and other responses, and also updates chat, gifts and hearts from them.
 * They may be partial: a missing key changes nothing.
 */
export class RoomFacts {
  participants: readonly LivePerson[] = [];
  balance = 0n;
  /** False until the first response with a wallet. Until then, a balance of 0 means nothing. */
  isBalanceKnown = false;
  /** A decimal string, because coins have fractions. */
  coinBalance: string | undefined;
  safety: JsonMap = {};
  summary: JsonMap | undefined;
  /** The cursor for new gifts: the id of the last one handed to playback. */
  giftAfter: string | undefined;

  /** The user's own entrance from the join response. It is shown after the first sync, not with its events. */
  private ownArrival: JsonMap | undefined;

  constructor(private readonly controller: LiveController) {}

  apply(object: JsonMap, { animateGifts = false, animateArrivals = true, giftsSince = 0 } = {}): void {
    const { chat, likeEffects, giftCatalog } = this.controller;
    const fromSocket = object.type === 'messages';
    if (!chat.hasFloor && !fromSocket) {
      chat.setFloor(newestEventId([object.cursor, ...jsonList(object.messages).map((entry) => jsonMap(entry).id)]));
    }
    chat.applyPresence(object);
    const hearts = likeEffects.snapshot(object, readInstant(object.serverTime) ?? this.controller.serverNow);

    if (isJsonMap(object.safety)) {
      this.safety = { ...object.safety };
      this.controller.features.hostPhotoChecks.sync();
    }
    if (isJsonMap(object.moderation)) chat.moderation = { ...object.moderation };
    if (isJsonMap(object.summary)) this.summary = { ...object.summary };
    if (isJsonMap(object.live)) {
      this.controller.room = this.controller.room?.merged(object.live) ?? new LiveRoom(object.live);
      if (isJsonMap(object.live.host)) this.updateOutfitCache(this.controller.room.host);
    }
    if (Array.isArray(object.participants)) {
      this.participants = object.participants.map((person) => new LivePerson(jsonMap(person)));
      for (const person of this.participants) this.updateOutfitCache(person);
    }
    if (Array.isArray(object.gifts)) giftCatalog.apply(object);
    if (isJsonMap(object.wallet)) this.applyWallet(object.wallet);

    if (Array.isArray(object.messages)) {
      this.applyArrivals(object.messages, (animateGifts && animateArrivals) || fromSocket);
      // Gifts are played from `giftEffects`, or from the messages of a response that has no such list. Socket messages
      // (without `cursor`) must not pass theirs to the queue: it would remember them as seen and skip them in the next
      // response.
      const playsGifts = 'cursor' in object && !('giftEffects' in object);
      this.applyMessages(object.messages, playsGifts, animateGifts);
    }
    if (Array.isArray(object.giftEffects)) this.applyGiftEffects(object.giftEffects, animateGifts, giftsSince);
    chat.advanceCursor(object.cursor);
    chat.announce(hearts);
    if ('pk' in object || 'duo' in object) this.controller.features.battles.apply(object);
  }

  /** Stores the entrance from a join response if it is the user's own. */
  holdOwnArrival(arrival: unknown): void {
    this.ownArrival = parseSvipArrival(arrival)?.user.id === this.controller.userId ? jsonMap(arrival) : undefined;
  }

  showOwnArrival(): void {
    const arrival = this.ownArrival;
    this.ownArrival = undefined;
    if (arrival) this.controller.svipArrivals.observeBatch([arrival], true);
  }

  private applyWallet(wallet: JsonMap): void {
    this.balance = jsonAmount(wallet.balance);
    this.isBalanceKnown = true;
    this.coinBalance = jsonText(jsonMap(wallet.coins).balance) ?? this.coinBalance;
  }

  /** Updates the shared outfits, so that a changed frame shows everywhere on the screen at once. */
  private updateOutfitCache({ id, isOutfitKnown, outfit }: LivePerson): void {
    if (id && isOutfitKnown) OutfitCache.update(this.controller.api, id, outfit);
  }

  private applyArrivals(messages: readonly unknown[], animate: boolean): void {
    const ownId = this.ownArrival && jsonText(this.ownArrival.id);
    const events = messages.filter(isJsonMap).filter((event) => {
      if (ownId !== undefined && jsonText(event.id) === ownId) return false;
      return event.type !== 'arrival' || this.controller.chat.isOfVisit(event.id);
    });
    this.controller.svipArrivals.observeBatch(events, animate);
  }

  private applyMessages(messages: readonly unknown[], playsGifts: boolean, animate: boolean): void {
    for (const entry of messages) {
      const message = new LiveMessage(jsonMap(entry));
      this.updateOutfitCache(message.user);
      this.controller.chat.add(message);
      if (playsGifts) this.controller.giftPlayback.observe(message, animate, this.controller.serverNow);
    }
  }

  private applyGiftEffects(effects: readonly unknown[], animate: boolean, since: number): void {
    const received = effects.map((effect) => new LiveMessage(jsonMap(effect)));
    for (const message of received.sort(GiftPlaybackQueue.compareReceipts)) {
      const id = jsonAmount(message.id);
      if (this.giftAfter !== undefined && id <= jsonAmount(this.giftAfter)) continue;
      // If the queue is full, the cursor stays, so that the next response contains this gift again.
      const taken = this.controller.giftPlayback.observe(message, animate && (message.createdAt ?? 0) >= since);
      if (!taken) break;
      this.giftAfter = String(id);
    }
    this.giftAfter ??= '0';
  }
}
