import { hour } from '../../contract/durations.ts';
import { maxIntroductionVideoSize } from '../../contract/request_limits.ts';
import { introductionLength } from '../../contract/text_lengths.ts';
import { ApiError } from '../http/router.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import type { Service } from '../service.ts';
import { textOf } from '../written_text.ts';
import type { Agencies } from './agencies.ts';

/** Base64 makes the video a third larger. The rest is for the other fields. */
const maxBodySize = (maxIntroductionVideoSize * 4) / 3 + 1024 * 1024;
const maxVideosPerHour = 20;

/**
 * Members introduce themselves with a video. The back-end checks the video but doesn't store it, because it simulates
 * the review.
 */
export function setUpPresentations(service: Service, agencies: Agencies): void {
  const sendings = new AttemptLimiter(service.clock, maxVideosPerHour, hour);

  service.router.on(
    'POST',
    '/agency/membership/:id/presentation',
    ({ person, params, body }) => {
      const membership = agencies.requireMembership(person, params.id!, body.version);
      const message = textOf(body, 'message', {
        ...introductionLength,
        refusal: 'Apresente-se em 5 a 500 caracteres.',
      });
      const whatsapp = textOf(body, 'whatsapp', { max: 40, refusal: 'Informe seu WhatsApp com código do país.' });
      const video = Buffer.from(typeof body.dataBase64 === 'string' ? body.dataBase64 : '', 'base64');
      if (video.length > maxIntroductionVideoSize || !isVideo(video)) {
        throw new ApiError(422, 'INVALID_VIDEO', 'Grave seu vídeo novamente: não foi possível abrir o arquivo.');
      }
      sendings.count(person.id);
      agencies.addPresentation(membership, { message, whatsapp });
      return {};
    },
    { maxBodySize },
  );
}

/** Detects MP4 and WebM files with a video track from their bytes, because the request has no media type. */
function isVideo(file: Buffer): boolean {
  // In WebM, the list of tracks is near the start.
  if (file.toString('hex', 0, 4) === '1a45dfa3') return /V_(VP8|VP9|AV1|MPEG)/.test(file.toString('latin1', 0, 4096));
  if (file.toString('latin1', 4, 8) !== 'ftyp') return false;
  for (let at = 0; at + 16 <= file.length; ) {
    const short = file.readUInt32BE(at);
    const size = short === 1 ? Number(file.readBigUInt64BE(at + 8)) : short;
    if (file.toString('latin1', at + 4, at + 8) === 'moov') return file.subarray(at, at + size).includes('vide');
    if (size < 8) return false;
    at += size;
  }
  return false;
}
