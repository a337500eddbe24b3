import { isJsonMap, type JsonMap, jsonText, textOrNothing } from '../data/json.ts';
import { tr } from '../i18n/locale.ts';
import { cutLongWords } from './long_words.ts';
import { initialsOf } from './orvik_user.ts';

/**
 * A user in a live: host, viewer, author of a message or supporter. Nothing that could identify a hidden user is
 * stored.
 */
export class LivePerson {
  readonly id: string;
  readonly publicId: string;
  readonly displayName: string;
  readonly anonymous: boolean;
  readonly avatarUrl: string | undefined;
  /** Whether the back-end sent a frame, including an explicit "no frame". */
  readonly frameKnown: boolean;
  /** The JSON object for `AvatarFrame`. */
  readonly frame: JsonMap | undefined;

  constructor(json: JsonMap) {
    const anonymous = json.anonymous === true;
    const avatarUrl = textOrNothing(json.avatarUrl, 'avatarUrl');
    this.anonymous = anonymous;
    this.id = anonymous ? '' : (jsonText(json.id) ?? '');
    this.publicId = anonymous ? '' : (jsonText(json.publicId) ?? '');
    this.displayName = anonymous ? '' : cutLongWords(jsonText(json.displayName) ?? tr('Participante'));
    this.avatarUrl = anonymous ? undefined : avatarUrl;
    this.frameKnown = anonymous || 'frame' in json;
    this.frame = !anonymous && isJsonMap(json.frame) ? { ...json.frame } : undefined;
  }

  get name(): string {
    return this.anonymous ? tr('Usuário oculto') : this.displayName;
  }

  get initials(): string {
    return initialsOf(this.name);
  }
}
