import { readInstant } from '../../data/instant.ts';
import { type JsonMap, jsonMap, jsonText } from '../../data/json.ts';
import { type CallPushEvent, positiveInteger } from './call_push_event.ts';

/** The longest time that anybody is left waiting for an answer. */
const ringingTime = 30_000;
const withTimeZone = /(Z|[+-]\d{2}:?\d{2})$/i;

/** Whether the back-end's answer lets this device ring for the call that the push spoke of, and for nothing else. */
export function invites(invitation: JsonMap, event: CallPushEvent): boolean {
  const call = jsonMap(invitation.call);
  const now = readInstant(invitation.serverTime);
  const expiry = jsonText(call.expiresAt) ?? '';
  const expiresAt = readInstant(expiry);
  return (
    invitation.ringingAllowed === true &&
    invitation.eventId === event.eventId &&
    invitation.bindingId === event.bindingId &&
    jsonText(invitation.bindingGeneration) === event.bindingGeneration &&
    positiveInteger(invitation.revision) === event.revision &&
    call.id === event.callId &&
    call.status === 'ringing' &&
    now !== undefined &&
    expiresAt !== undefined &&
    expiresAt > now &&
    expiresAt - now <= ringingTime &&
    // Without a time zone it would be another moment on every device.
    withTimeZone.test(expiry) &&
    expiresAt === event.expiresAt
  );
}
