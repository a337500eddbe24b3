import { requireAccepted } from '../chat/who_may_write.ts';
import { ApiError } from '../http/router.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import { tooFast } from '../limits/rate_limiter.ts';
import type { CallMedia } from './call_media.ts';
import type { CallPushes } from './call_pushes.ts';
import type { Calls } from './calls.ts';

/** Routes for calls between the two users of a conversation. */
export function addCallRoutes(calls: Calls, media: CallMedia, pushes: CallPushes): void {
  const { chats, service } = calls;
  const { router } = service;
  /**
   * Each call covers the other user's page and adds a message to the conversation. The breaks between them must be long
   * enough to block the caller. Answered calls don't count, so that users can call back after a lost connection.
   */
  const rings = new AttemptLimiter(service.clock, 6, 60_000, tooFast);
  // Not in the route below, because simulated users answer without a request.
  calls.changed.subscribe(({ status, caller }) => {
    if (status === 'active') rings.takeBack(caller);
  });

  router.on('POST', '/chat/calls', async ({ person, body }) => {
    const { kind } = body;
    if (kind !== 'audio' && kind !== 'video') throw new ApiError(422, 'INVALID_FIELD', 'Tipo de chamada inválido.');
    const conversation = chats.get(person, String(body.conversationId));
    const id = await service.runOnce(person.id, body.clientCallId, () => {
      chats.settings.require(person, kind === 'video' ? 'videoCalls' : 'audioCalls');
      requireAccepted(chats, conversation, person.id);
      rings.count(person.id);
      try {
        return calls.start(conversation, person.id, kind).id;
      } catch (error) {
        // Nothing rang, because one of the two is in another call.
        rings.takeBack(person.id);
        throw error;
      }
    });
    return { call: calls.view(calls.get(person, id)) };
  });

  router.on('GET', '/chat/calls/active', ({ person }) => {
    const call = calls.runningOf(person.id);
    return { call: call ? calls.view(call) : null };
  });

  router.on('GET', '/chat/calls/:id', ({ person, params }) => ({ call: calls.view(calls.get(person, params.id!)) }));

  router.on('GET', '/chat/calls/:id/invitation', ({ person, params, query }) =>
    pushes.invitation(person, calls.get(person, params.id!), query.get('eventId')),
  );

  router.on('POST', '/chat/calls/:id/action', ({ person, session, params, body }) => {
    const call = calls.get(person, params.id!);
    switch (body.action) {
      case 'accept':
        if (person.id !== call.callee) {
          throw new ApiError(409, 'INVALID_CALL_ACTION', 'Só quem recebe a chamada pode atender.');
        }
        calls.accept(call);
        break;
      case 'reject':
        // The user may have accepted on another device. Then this one only stops ringing.
        if (call.status === 'ringing') calls.hangUp(call, person.id);
        break;
      case 'cancel':
      case 'end':
        // Devices also end a call by themselves: when the page closes, and after being offline for long.
        if (body.unlessElsewhere !== true || !media.isElsewhere(call, { person, session }))
          calls.hangUp(call, person.id);
        break;
      case 'heartbeat':
        calls.recordHeartbeat(call, person.id);
        break;
      case 'hand_over':
        media.handOver(call, { person, session, body });
        break;
      default:
        throw new ApiError(422, 'INVALID_FIELD', 'Confira os dados informados.');
    }
    return { call: { ...calls.view(call), isElsewhere: media.isElsewhere(call, { person, session }) } };
  });

  router.on('POST', '/chat/calls/:id/media/offer', async (request) => {
    const { sdp, switches } = await media.connect(calls.get(request.person, request.params.id!), request);
    return { description: { type: 'answer', sdp }, switches };
  });
}
