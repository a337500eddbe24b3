/*
 * Lists the pieces of music for a live and serves their sound from memory. Both routes share one
 * list, which is read from disk at the first request and then kept until the process ends. The
 * list gives out addresses that contain a revision, and the sound route accepts only the current
 * one.
 */
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { stableId } from '../../people/sample_people.ts';
import type { AudioRooms } from './audio_rooms.ts';

interface Piece {
  id: string;
  title: string;
  durationMs: number;
  /** Changes with the sound file, so that browsers can cache it permanently. */
  revision: number;
  sound: Buffer;
}

const folder = fileURLToPath(new URL('../music/', import.meta.url));

let known: Piece[] | undefined;

/** Loaded on demand. */
function pieces(): Piece[] {
  known ??= (
    JSON.parse(readFileSync(`${folder}catalog.json`, 'utf8')) as { file: string; [key: string]: unknown }[]
  ).map(({ file, title, durationMs }) => {
    const sound = readFileSync(folder + file);
    // The first four bytes of the hash as a number from 1 to 1,000,000. For example, 4,294,967,295
    // leaves 967,295 and becomes 967,296.
    const revision = 1 + (createHash('sha1').update(sound).digest().readUInt32BE() % 1_000_000);
    return { id: stableId(`music ${file}`), title: String(title), durationMs: Number(durationMs), revision, sound };
  });
  return known;
}

/** The music that hosts can play in audio rooms. */
export function setUpMusicCatalog({ lives }: AudioRooms): void {
  const { router, media, clock } = lives.service;

  router.on('GET', '/lives/:id/audio/music', ({ params }) => {
    lives.get(params.id!);
    const tracks = pieces().map(({ id, title, durationMs, revision }) => ({
      id,
      title,
      durationSeconds: Math.round(durationMs / 1000),
      revision,
      url: `/api/v1/lives/audio/music/${id}/content?v=${revision}`,
    }));
    return { tracks, serverTime: clock.iso() };
  });

  // A media route without authentication, because media elements send no token.
  media.on('/api/v1/lives/audio/music/:id/content', ({ id }, { searchParams }) => {
    // An outdated or missing `v` finds nothing. Otherwise browsers would permanently cache new
    // sound under an old address.
    const piece = pieces().find((each) => each.id === id && `${each.revision}` === searchParams.get('v'));
    return piece && { type: 'audio/mpeg', body: piece.sound, cacheControl: 'public, max-age=31536000, immutable' };
  });
}
