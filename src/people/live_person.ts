import { isJsonMap, type JsonMap, jsonText, textOrNothing } from '../data/json.ts';
import { tr } from '../i18n/locale.ts';
import { cutLongWords } from './long_words.ts';
import { initialsOf } from './orvik_user.ts';
import { Outfit } from './outfit.ts';

/**
 * A user in a live: host, viewer, author of a message or supporter. Nothing that could identify a hidden user is
 * stored.
 */
export class LivePerson {
  /** Empty for a hidden user. */
  readonly id: string;
  readonly publicId: string;
  readonly displayName: string;
  readonly anonymous: boolean;
  readonly avatarUrl: string | undefined;
  /** Whether the back-end sent an outfit, including an explicit "none". */
  readonly isOutfitKnown: boolean;
  readonly outfit: Outfit | undefined;

  constructor(json: JsonMap) {
    const anonymous = json.anonymous === true;
    const avatarUrl = textOrNothing(json.avatarUrl, 'avatarUrl');
    this.anonymous = anonymous;
    this.id = anonymous ? '' : (jsonText(json.id) ?? '');
    this.publicId = anonymous ? '' : (jsonText(json.publicId) ?? '');
    this.displayName = anonymous ? '' : cutLongWords(jsonText(json.displayName) ?? tr('Participante'));
    this.avatarUrl = anonymous ? undefined : avatarUrl;
    this.isOutfitKnown = anonymous || 'frame' in json;
    this.outfit = !anonymous && isJsonMap(json.frame) ? new Outfit(json.frame) : undefined;
  }

  get name(): string {
    return this.anonymous ? tr('Usuário oculto') : this.displayName;
  }

  get initials(): string {
    return initialsOf(this.name);
  }
}
