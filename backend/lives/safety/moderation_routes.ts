import { muteDurations } from '../../../contract/request_limits.ts';
import { moderationReasonLength } from '../../../contract/text_lengths.ts';
import { ApiError, type Call } from '../../http/router.ts';
import type { Person } from '../../people/people.ts';
import { textOf } from '../../written_text.ts';
import { hostOnly, type Lives } from '../lives.ts';
import type { Room } from '../room.ts';
import { actions, type ModerationAction, type ModerationOrder } from './moderation_rules.ts';

/** The user's own moderation status. */
export function moderationView({ moderation }: Room, { id }: Person) {
  return { canModerate: moderation.mayModerate(id), mutedUntil: moderation.mutedUntil(id) };
}

/** Applies a moderation action and tells the affected user. */
export function moderate(lives: Lives, room: Room, order: ModerationOrder): void {
  const { target } = order;
  room.moderation.apply(order);
  lives.rooms.touch(room.id);
  // With `inAllLives`, a ban also applies to the host's other lives.
  for (const each of lives.unfinished()) if (each.moderation.refusalOf(target.id)) lives.removeUser(each, target);
  const { clock } = lives.service;
  lives.sendTo(room, target, { type: 'room', serverTime: clock.iso(), moderation: moderationView(room, target) });
}

/** Routes for moderation by hosts and moderators. */
export function addModerationRoutes(lives: Lives): void {
  const { service } = lives;
  const { router, people, clock } = service;

  router.on('GET', '/lives/:id/moderation', ({ params, person }) => {
    const room = lives.get(params.id!);
    checkModerator(room, person);
    const moderators = [...room.moderation.moderators].flatMap((id) => people.find(id) ?? []);
    return {
      moderators: moderators.map(({ id, displayName, publicId }) => ({ id, displayName, publicId })),
      canManageModerators: person.id === room.host.id,
      restrictions: room.moderation.active,
      history: room.moderation.history,
      serverTime: clock.iso(),
    };
  });

  router.on('POST', '/lives/:id/moderation', async (call) => {
    const room = lives.getUnfinished(call.params.id!);
    checkModerator(room, call.person);
    const order = orderOf(room, call);
    await service.runOnce(call.person.id, call.body.idempotencyKey, () => {
      moderate(lives, room, order);
      return {};
    });
    service.persistedState.saveNow();
    return { serverTime: clock.iso() };
  });

  function orderOf(room: Room, { person, body }: Call): ModerationOrder {
    const action = actions.find((known) => known === body.action);
    if (!action) throw new ApiError(422, 'INVALID_FIELD', 'Escolha uma ação de moderação.');
    const target = people.get(String(body.targetId));
    checkTarget(room, person, target, action);
    const reason = textOf(body, 'reason', {
      ...moderationReasonLength,
      refusal: 'Explique o motivo com 5 a 1000 caracteres.',
    });
    const inAllLives = action === 'ban' && body.scope === 'host';
    if (inAllLives && (person.id !== room.host.id || room.details.source !== 'audio')) throw hostOnly;
    const durationSeconds = Number(body.durationSeconds ?? muteDurations[0]);
    if (action === 'mute' && !muteDurations.includes(durationSeconds)) {
      throw new ApiError(422, 'INVALID_FIELD', 'Escolha por quanto tempo silenciar o chat.');
    }
    return { action, target, actorName: person.displayName, reason, inAllLives, durationSeconds };
  }
}

function checkModerator({ moderation }: Room, { id }: Person): void {
  if (moderation.mayModerate(id)) return;
  throw moderation.refusalOf(id) ?? new ApiError(403, 'LIVE_MODERATOR_REQUIRED', 'Você não modera esta live.');
}

/**
 * Hosts can moderate everybody, and moderators everybody except the host and other moderators. Users can't moderate
 * themselves.
 */
function checkTarget({ host, moderation }: Room, actor: Person, target: Person, action: ModerationAction): void {
  if (target.id === host.id) {
    throw new ApiError(403, 'LIVE_HOST_PROTECTED', 'Não é possível moderar quem transmite.');
  }
  if (target.id === actor.id) throw new ApiError(403, 'LIVE_SELF_MODERATION', 'Você não pode moderar a si mesmo.');
  const isForHost =
    action === 'promote' ||
    action === 'demote' ||
    moderation.moderators.has(target.id) ||
    (action === 'unban' && moderation.isBannedByHost(target.id));
  if (isForHost && actor.id !== host.id) throw hostOnly;
}
