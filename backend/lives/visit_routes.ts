import { giftCatalog } from '../gifts/gift_catalog.ts';
import { ApiError, type Call } from '../http/router.ts';
import type { AudioRooms } from './audio/audio_rooms.ts';
import { seatMediaMap, seatStreams } from './audio/seat_media.ts';
import type { Battles } from './battles/battles.ts';
import { waitForTurn } from './crowded_requests.ts';
import { showEntrance } from './entrances_and_looks.ts';
import { walletView } from './gift_sending.ts';
import type { Lives } from './lives.ts';
import { viewerMayReturn } from './lost_connections.ts';
import { answerOffer } from './media_offers.ts';
import type { PresenceChecks } from './presence_checks.ts';
import { MediaLink } from './relay/media_link.ts';
import type { Peer, Room } from './room.ts';
import { likeView, lineView, personView } from './room_events.ts';
import { moderationView } from './safety/moderation_routes.ts';

const shownPresences = 50;
/** A new visitor gets the latest earlier gift, so that the client knows the cursor for new ones. */
const maxEarlierGifts = 1;

/** The users whose chat messages can be animated at the moment: everybody in the live, including simulated viewers. */
export function chatPresence(room: Room, now: number) {
  const crowd = room.crowd ? room.simulatedViewers : [];
  const visits = [
    ...crowd.map((person) => ({ person, joinedAt: room.startedAt ?? now, seenAt: now })),
    ...room.peers.values(),
  ];
  return visits.slice(-shownPresences).map(({ person, joinedAt, seenAt }) => ({
    userId: person.id,
    joinedAt: new Date(joinedAt).toISOString(),
    expiresAt: new Date(seenAt + viewerMayReturn).toISOString(),
  }));
}

/** Routes for joining, heartbeats, events, leaving and ending a live. */
export function addVisitRoutes(lives: Lives, battles: Battles, audioRooms: AudioRooms, presence: PresenceChecks): void {
  const { service } = lives;
  const { router, clock } = service;

  function news(room: Room, { person }: Call, cursors: Record<string, unknown>) {
    const after = readCursor(cursors.after) ?? 0;
    const giftAfter = readCursor(cursors.giftAfter);
    const gifts = room.events.giftsAfter(giftAfter ?? 0);
    const isHost = person.id === room.host.id;
    return {
      serverTime: clock.iso(),
      cursor: `${room.events.cursor}`,
      messages: room.events.linesAfter(after).map(lineView),
      giftEffects: (giftAfter === undefined ? gifts.slice(-maxEarlierGifts) : gifts).map(lineView),
      likeEffects: room.events.likesAfter(readCursor(cursors.likeAfter) ?? 0).map((like) => likeView(room.id, like)),
      likeCursor: `${room.events.likeCursor}`,
      live: room.view(),
      participants: room.participants.map(personView),
      wallet: walletView(service, person),
      ...giftCatalog,
      moderation: moderationView(room, person),
      safety: presence.view(room),
      chatPresence: chatPresence(room, clock.now()),
      ...battles.stateOf(room),
      ...(room.ended && isHost && { summary: room.summary() }),
    };
  }

  async function mediaMap(room: Room, peer: Peer) {
    const isAudio = room.details.source === 'audio';
    const own = isAudio ? seatMediaMap(audioRooms, room, peer) : { provider: 'orvik' };
    const maySend = () => {
      // Throws if the user has left or was removed.
      lives.peer(room, peer.person, peer.id);
      return isAudio ? audioRooms.maySpeak(room, peer) : peer.publishes;
    };
    return { ...own, ...(await lives.livekit?.mediaMap(room, peer, maySend)) };
  }

  router.on('POST', '/lives/:id/join', async ({ params, person, session }) => {
    const room = lives.getForVisitor(params.id!, person);
    const chatAfter = room.events.cursor;
    const peer = lives.join(room, person);
    peer.session = session;
    audioRooms.assignSeat(room, peer);
    const arrival = showEntrance(lives, room, person);
    return {
      peerId: peer.id,
      role: peer.publishes || peer.seat !== undefined ? 'publisher' : 'viewer',
      live: room.view(),
      serverTime: clock.iso(),
      chatAfter,
      likeAfter: `${room.events.likeCursor}`,
      arrival: arrival ? lineView(arrival) : null,
      media: await mediaMap(room, peer),
      iceServers: [],
    };
  });

  router.on('POST', '/lives/:id/leave', ({ params, person, body }) => {
    const room = lives.get(params.id!);
    const peer = room.peers.get(String(body.peerId));
    if (peer?.person.id === person.id) lives.leave(room, peer);
    return {};
  });

  router.on('GET', '/lives/:id/events', async (call) => {
    await waitForTurn();
    const room = lives.get(call.params.id!);
    lives.requireNotRemoved(room, call.person);
    return news(room, call, Object.fromEntries(call.query));
  });

  router.on('POST', '/lives/:id/heartbeat', (call) => {
    const room = lives.get(call.params.id!);
    if (room.ended) lives.requireNotRemoved(room, call.person);
    else lives.peer(room, call.person, call.body.peerId).session = call.session;
    return news(room, call, call.body);
  });

  router.on('POST', '/lives/:id/end', (call) => {
    const room = lives.get(call.params.id!);
    if (room.host.id !== call.person.id) {
      throw new ApiError(403, 'LIVE_HOST_REQUIRED', 'Só quem transmite pode encerrar esta live.');
    }
    lives.end(room);
    return news(room, call, { after: room.events.cursor, giftAfter: room.events.cursor });
  });

  router.on('POST', '/lives/:id/media', ({ params, person, session, body }) => {
    const room = lives.getUnfinished(params.id!);
    const peer = lives.peer(room, person, body.peerId);
    peer.session = session;
    peer.media ??= new MediaLink(lives.relay);
    return answerOffer(service, peer.media, body.description, streamsOf(room, peer));
  });

  function streamsOf(room: Room, peer: Peer) {
    if (room.details.source === 'audio') return seatStreams(audioRooms, room, peer);
    return peer.publishes ? { publish: room.id } : { watch: [{ stream: room.id }] };
  }

  router.on('POST', '/lives/:id/media/token', async ({ params, person, body }) => {
    const room = lives.getUnfinished(params.id!);
    return { media: await mediaMap(room, lives.peer(room, person, body.peerId)) };
  });
}

function readCursor(value: unknown): number | undefined {
  const text = typeof value === 'number' ? String(value) : value;
  return typeof text === 'string' && /^\d+$/.test(text) ? Number(text) : undefined;
}
