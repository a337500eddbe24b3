/*
 * Has a media link answer a browser's offer and wraps the answer as a session description.
 * Malformed offers and failed connections end in the same 422 error, but only the latter are
 * logged.
 */
import { ApiError } from '../http/router.ts';
import type { Service } from '../service.ts';
import type { MediaLink } from './relay/media_link.ts';
import type { RelayRequest } from './relay/relay.ts';

const badOffer = new ApiError(422, 'INVALID_MEDIA_OFFER', 'Não foi possível preparar o vídeo.');

/** Answers a browser's SDP offer for receiving or publishing media. */
export async function answerOffer(
  service: Service,
  link: MediaLink,
  offered: unknown,
  streams: Pick<RelayRequest, 'publish' | 'isVoiceOn' | 'watch'>,
) {
  // `Object` turns null or undefined into an empty object, which then fails the check instead of
  // the destructuring.
  const { type, sdp } = Object(offered) as Record<string, unknown>;
  if (type !== 'offer' || typeof sdp !== 'string') throw badOffer;
  const answer = await link.connect({ offer: sdp, ...streams }).catch((error) => {
    service.log('A media offer could not be answered:', error);
    throw badOffer;
  });
  return { description: { type: 'answer', sdp: answer } };
}
