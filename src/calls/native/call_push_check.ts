import { readInstant } from '../../data/instant.ts';
import { type JsonMap, jsonMap, jsonText } from '../../data/json.ts';
import { type CallPushEvent, positiveInteger } from './call_push_event.ts';

/** A call never rings longer than this, in milliseconds. */
const ringingTime = 30_000;
const withTimeZone = /(Z|[+-]\d{2}:?\d{2})$/i;

/** Whether the invitation belongs to this push and still allows the device to ring. */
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
    // A time without a zone would differ between devices.
    withTimeZone.test(expiry) &&
    expiresAt === event.expiresAt
  );
}
