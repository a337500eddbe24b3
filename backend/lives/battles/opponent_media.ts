import { randomUUID } from 'node:crypto';
import { ApiError, type Call } from '../../http/router.ts';
import type { Person } from '../../people/people.ts';
import { viewerMayReturn } from '../lost_connections.ts';
import { answerOffer } from '../media_offers.ts';
import { MediaLink } from '../relay/media_link.ts';
import type { Room } from '../room.ts';
import type { Battles } from './battles.ts';

/** A viewer of one live who receives the media of the other. */
interface Watcher {
  id: string;
  person: Person;
  room: Room;
  partner: Room;
  /** The battle or duo that allows it. */
  pairId: string;
  seenAt: number;
  media: MediaLink;
}

/** More than one, because each tab has its own, and lost connections may leave some behind. */
const maxConnectionsPerUser = 12;

/** Status 410, because a 401 response would sign the user out. */
const over = new ApiError(410, 'PK_MEDIA_ENDED', 'A conexão desta batalha foi encerrada.');

/** Sends the media of each live to the viewers of the other, during a battle or duo. */
export function setUpOpponentMedia(battles: Battles): void {
  const { lives } = battles;
  const { service } = lives;
  const { router, clock } = service;
  const watchers = new Map<string, Watcher>();

  /** Returns the other live if the two are together in this battle or duo. */
  function partnerIn(room: Room, pairId: string | undefined): Room | undefined {
    const pairIds = [battles.duoOf(room)?.id, battles.isFighting(room) && battles.battleOf(room)?.id];
    return pairIds.includes(pairId) ? battles.partnerOf(room) : undefined;
  }

  const isInside = (room: Room, { id }: Person) => [...room.peers.values()].some(({ person }) => person.id === id);

  function join({ params, person }: Call): Watcher {
    const room = lives.getForVisitor(params.id!, person);
    const partner = partnerIn(room, params.pairId);
    if (!partner) throw over;
    if (!isInside(room, person)) {
      throw new ApiError(403, 'LIVE_PEER_REQUIRED', 'Entre na live para ver os dois lados.');
    }
    lives.requireNotRemoved(partner, person);
    const own = [...watchers.values()].filter((watcher) => watcher.person === person);
    // Closes the oldest ones, to make room for the new one.
    for (const oldest of own.slice(0, 1 - maxConnectionsPerUser)) close(oldest);
    const watcher = {
      id: randomUUID(),
      person,
      room,
      partner,
      pairId: params.pairId!,
      seenAt: clock.now(),
      media: new MediaLink(lives.relay),
    };
    watchers.set(watcher.id, watcher);
    return watcher;
  }

  /** Access ends when the user leaves their live or is removed from either one. */
  const mayWatch = ({ room, partner, pairId, person, seenAt }: Watcher) =>
    partnerIn(room, pairId) === partner &&
    isInside(room, person) &&
    !partner.moderation.refusalOf(person.id) &&
    clock.now() - seenAt <= viewerMayReturn;

  function close(watcher: Watcher): void {
    watchers.delete(watcher.id);
    watcher.media.close();
    lives.livekit?.remove(watcher.partner, watcher);
  }

  const mediaMap = async (watcher: Watcher) =>
    (await lives.livekit?.mediaMap(watcher.partner, watcher, () => false)) ?? { provider: 'orvik' };

  function watcherOf({ params, person, body }: Call): Watcher {
    const watcher = watchers.get(String(body.peerId));
    const isTheirs = watcher?.person === person && watcher.room.id === params.id && watcher.pairId === params.pairId;
    if (!watcher || !isTheirs || !mayWatch(watcher)) throw over;
    watcher.seenAt = clock.now();
    return watcher;
  }

  clock.every(1_000, () => {
    for (const watcher of watchers.values()) if (!mayWatch(watcher)) close(watcher);
  });

  for (const kind of ['pk', 'duo']) {
    const base = `/lives/:id/${kind}/:pairId/media`;
    router.on('POST', `${base}/join`, async (call) => {
      const watcher = join(call);
      return { peerId: watcher.id, media: await mediaMap(watcher), iceServers: [] };
    });
    // After a lost connection, browsers send a new offer with the same id.
    router.on('POST', `${base}/offer`, (call) => {
      const watcher = watcherOf(call);
      return answerOffer(service, watcher.media, call.body.description, { watch: [{ stream: watcher.partner.id }] });
    });
    router.on('POST', `${base}/heartbeat`, (call) => {
      watcherOf(call);
      return {};
    });
    router.on('POST', `${base}/token`, async (call) => ({ media: await mediaMap(watcherOf(call)) }));
    router.on('POST', `${base}/leave`, ({ person, body }) => {
      const watcher = watchers.get(String(body.peerId));
      if (watcher?.person === person) close(watcher);
      return {};
    });
  }
}
