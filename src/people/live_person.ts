import { isJsonMap, type JsonMap, jsonText, textOrNothing } from '../data/json.ts';
import { tr } from '../i18n/locale.ts';
import { cutLongWords } from './long_words.ts';
import { initialsOf } from './orvik_user.ts';

/** Someone in a live: host, viewer, author of a line or supporter. Who hides keeps nothing that could tell them apart. */
export class LivePerson {
  readonly id: string;
  readonly publicId: string;
  readonly displayName: string;
  readonly anonymous: boolean;
  readonly avatarUrl: string | undefined;
  /** Whether the back-end said anything about the frame; "no frame" is an answer too. */
  readonly frameKnown: boolean;
  /** The frame's JSON object, as the avatar frame model takes it. */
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
