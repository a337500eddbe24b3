import { readInstant } from '../data/instant.ts';
import { type JsonMap, jsonMap, jsonText } from '../data/json.ts';
import { tr } from '../i18n/locale.ts';
import { LivePerson } from './live_person.ts';
import { cutLongWords } from './long_words.ts';

/** A message, gift or event in a live or a conversation. */
export class LiveMessage {
  readonly id: string;
  /** "chat", "gift", "system" or "arrival". */
  readonly type: string;
  readonly text: string;
  readonly user: LivePerson;
  readonly gift: JsonMap;
  readonly createdAt: number | undefined;

  constructor(json: JsonMap) {
    this.id = jsonText(json.id) ?? '';
    this.type = jsonText(json.type) ?? 'chat';
    this.text = cutLongWords(jsonText(json.text) ?? '');
    this.user = new LivePerson(jsonMap(json.user));
    this.gift = jsonMap(json.gift);
    this.createdAt = readInstant(json.createdAt);
  }

  get isGift(): boolean {
    return this.type === 'gift';
  }

  get displayText(): string {
    if (!this.isGift) return this.text;
    const { name, quantity } = this.gift;
    const text = tr('enviou {0} × {1}', [jsonText(name) ?? tr('um presente'), jsonText(quantity) ?? '1']);
    // Keeps the quantity on the same line as its “×”.
    return text.replaceAll('× ', '×\u00a0');
  }
}
