/*
 * Keeps review messages in one map and answers matching requests with a 403 that carries the
 * message. The developer hook writes an entry under a user id, a device or `*` and then
 * disconnects the sessions it covers. The guard reads the same map, so a review takes effect with
 * the next guarded request and ends when the map is cleared.
 */
import { randomInt } from 'node:crypto';
import { accessMessageLength } from '../../contract/text_lengths.ts';
import { personNamed } from '../dev_hooks/general_hooks.ts';
import { ApiError } from '../http/router.ts';
import type { Service } from '../service.ts';
import { textOf } from '../written_text.ts';
import { emailPattern } from './sign_in.ts';

/**
 * What users under access review can still request: contact with support, the legal documents and deletion receipts.
 */
const open = new Set(['/access/contact', '/legal/documents', '/account-deletion/receipt']);

/** Blocks devices and users that are under access review. */
export function setUpAccessReview(service: Service): void {
  const { router, dev, clock } = service;
  /** Messages by user id or device; `*` applies to everybody. */
  const reviews = new Map<string, string>();

  router.guard(({ path, person, device }) => {
    if (open.has(path)) return;
    // A message for everybody wins over one for the device, and that over one for the user.
    // `person` can be missing, so it is tested before its id is read.
    const message = reviews.get('*') ?? reviews.get(device) ?? (person && reviews.get(person.id));
    if (message) throw new ApiError(403, 'ACCESS_REVIEW', message);
  });

  router.open('GET', '/access/status', () => ({ status: 'available', serverTime: clock.iso() }));

  router.on('POST', '/access/connect', ({ session, device }) => {
    // The hook below finds the sessions of a reviewed device by this field.
    session.device = device;
    return {};
  });

  router.open('POST', '/access/contact', ({ body }) => {
    const email = textOf(body, 'email', { max: 254, refusal: 'Informe um e-mail para retorno.' });
    if (!emailPattern.test(email)) {
      throw new ApiError(422, 'INVALID_EMAIL', 'Informe um e-mail válido para retorno.');
    }
    const refusal = 'Conte em pelo menos 10 caracteres como podemos ajudar.';
    const text = textOf(body, 'body', { ...accessMessageLength, refusal });
    // The fields are checked first, so a refused message never gets as far as its request key.
    return service.runOnce('contact', body.requestKey, () => {
      service.log(`Mensagem ao suporte de ${email}: ${text}`);
      return { received: true };
    });
  });

  dev.on(
    'POST',
    '/dev/review',
    'puts a user, a device or everybody under access review: {person?, device?, message?}',
    (call) => {
      const { person, device, message } = call.body;
      // A person wins over a device, and with neither the review covers everybody.
      const subject = person ? personNamed(service, person).id : String(device ?? '*');
      const protocol = `ORV-${randomInt(100_000, 999_999)}`;
      reviews.set(subject, String(message ?? `Seu acesso está em análise pela nossa equipe. Protocolo: ${protocol}.`));
      // The message is stored before this, so a client that reconnects at once already meets the
      // guard. The `*` in the list makes every session match a review of everybody.
      service.sessions.disconnect((session) => ['*', session.personId, session.device].includes(subject));
      return { message: reviews.get(subject) };
    },
  );
  dev.on('DELETE', '/dev/review', 'ends all access reviews', () => {
    reviews.clear();
    return {};
  });
}
