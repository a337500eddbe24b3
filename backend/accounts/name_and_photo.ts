import { minute } from '../../contract/durations.ts';
import { profileNameLength } from '../../contract/text_lengths.ts';
import type { MediaFile } from '../http/media_files.ts';
import { ApiError, signedOut } from '../http/router.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import { ownProfile, type Person } from '../people/people.ts';
import { publicPicture } from '../people/public_picture.ts';
import type { Service } from '../service.ts';
import { hasHiddenCharacters, textOf } from '../written_text.ts';
import { type PublicDemo, profileIsFixed } from './public_demo.ts';
import { posesAsService } from './reserved_names.ts';

const dataUrl = /^data:(image\/(?:png|jpeg|webp));base64,([A-Za-z0-9+/]+=*)$/;

/** The signed-in user, with their name and photo. */
export function setUpNameAndPhoto(service: Service, demo: PublicDemo): void {
  const answerFor = (person: Person) => {
    const visit = demo.visitOf(person);
    return { user: ownProfile(person), ...(visit && { demo: visit }) };
  };

  /** Limits the number of photos, because a small file can hold a large picture that takes long to decode. */
  const photos = new AttemptLimiter(service.clock, 30, 10 * minute);

  service.router.on('GET', '/auth/me', ({ person }) => answerFor(person));

  service.router.onFile('/auth/profile', async ({ person, body }) => {
    if (!demo.mayEditProfile(person)) throw profileIsFixed;
    const displayName = textOf(body, 'displayName', {
      ...profileNameLength,
      refusal: 'Use de 2 a 80 caracteres no seu nome.',
    });
    // Refuses hidden characters instead of removing them, so that users know their exact name.
    if (hasHiddenCharacters(body.displayName)) {
      throw new ApiError(422, 'INVALID_NAME', 'Seu nome tem caracteres invisíveis. Apague e digite de novo.');
    }
    if (posesAsService(displayName)) {
      throw new ApiError(422, 'RESERVED_NAME', 'Este nome pertence ao Orvik Live. Escolha outro.');
    }
    if (body.avatarDataUrl !== undefined) photos.count(person.id);
    const photo = body.avatarDataUrl === undefined ? undefined : await photoOf(person, body.avatarDataUrl);
    // The account may have been deleted while the photo was waiting. The file would stay forever.
    if (!service.people.find(person.id)) throw signedOut;
    if (!photo && !person.avatarUrl) {
      throw new ApiError(422, 'PHOTO_REQUIRED', 'Adicione uma foto para completar seu perfil.');
    }
    // Checked first: when `saveNow` refuses, the file of the earlier photo stays forever.
    if (photo) service.persistedState.requireSaved();
    const earlier = person.avatarUrl;
    if (photo) person.avatarUrl = service.pictures.add(photo);
    person.displayName = displayName;
    person.profileCompleted = true;
    if (photo) {
      // The old file is deleted only after the new address is saved, because a restart could restore the old one.
      service.persistedState.saveNow();
      service.pictures.remove(earlier);
    }
    return answerFor(person);
  });

  service.router.on('POST', '/auth/logout', ({ session }) => {
    service.sessions.close(session);
    service.persistedState.saveNow();
    return {};
  });

  service.onAccountDeletion((personId) => service.pictures.remove(service.people.get(personId).avatarUrl));
}

async function photoOf(sender: Person, value: unknown): Promise<MediaFile> {
  const [, type, data] = dataUrl.exec(String(value)) ?? [];
  const body = type && (await publicPicture(sender.id, type, Buffer.from(data!, 'base64')));
  if (body) return { type, body };
  throw new ApiError(422, 'INVALID_PHOTO', 'Não foi possível usar esta foto. Escolha uma imagem PNG, JPEG ou WebP.');
}
