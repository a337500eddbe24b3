import { readInstant } from '../data/instant.ts';
import { type JsonMap, jsonAmount, jsonBigInt, jsonText } from '../data/json.ts';
import { lookUp } from '../data/look_up.ts';
import { dayCount, localizedInteger } from '../i18n/format.ts';
import { tr } from '../i18n/locale.ts';
import {
  builtInNames,
  countedRequirements,
  plainRequirements,
  requirementPatterns,
  sourceLabels,
} from './frame_texts.ts';

/**
 * The frame around a user's picture, as sent by the back-end. Whether it has expired is checked against the
 * device's clock on every read.
 */
export class AvatarFrame {
  constructor(private readonly json: JsonMap) {}

  private text(key: string): string | undefined {
    return jsonText(this.json[key]);
  }

  get id(): string {
    return this.text('id') ?? 'essential';
  }

  get name(): string {
    const name = this.text('name');
    if (name === undefined) return tr('Essencial');
    const builtIn = lookUp(builtInNames, this.id);
    return name === builtIn ? tr(builtIn) : name;
  }

  get imageUrl(): string {
    return this.text('imageUrl') ?? `/assets/frames/${this.id}.png`;
  }

  get animationUrl(): string | undefined {
    return this.text('animationUrl');
  }

  /** A smaller animation for lists. */
  get animationPreviewUrl(): string | undefined {
    return this.text('animationPreviewUrl');
  }

  get animated(): boolean {
    return this.json.animated === true;
  }

  /** "shop", "rank", "task", "gift", "svip" or "free". Unknown sources are treated as free. */
  get source(): string {
    return this.text('source') ?? 'free';
  }

  get sourceLabel(): string {
    return this.source === 'svip' ? 'SVIP' : tr(lookUp(sourceLabels, this.source) ?? 'Boas-vindas');
  }

  get enabled(): boolean {
    return this.json.enabled !== false;
  }

  /** Timestamp; `undefined` for a permanent frame. */
  get expiresAt(): number | undefined {
    return readInstant(this.json.expiresAt);
  }

  get expired(): boolean {
    return (this.expiresAt ?? Number.POSITIVE_INFINITY) <= Date.now();
  }

  get owned(): boolean {
    return this.json.owned === true && !this.expired;
  }

  get equipped(): boolean {
    return this.json.equipped === true && !this.expired;
  }

  get eligible(): boolean {
    return this.json.eligible === true;
  }

  /** In diamonds. */
  get price(): bigint {
    return jsonAmount(this.json.price);
  }

  /** How long a purchase lasts; `undefined` for permanent frames. */
  get durationDays(): number | undefined {
    const { durationDays } = this.json;
    return typeof durationDays === 'number' ? Math.trunc(durationDays) : undefined;
  }

  get durationLabel(): string {
    const days = this.durationDays;
    return days === undefined ? tr('Permanente') : dayCount(days);
  }

  /** The criterion for earning the frame, and the amount it requires. */
  get goal(): { criterion: string | undefined; amount: bigint | undefined } {
    const criterion = this.text('criterion');
    if (criterion !== undefined) return { criterion, amount: jsonBigInt(this.json.threshold) };
    const text = this.text('requirement') ?? '';
    for (const [pattern, meaning] of requirementPatterns) {
      const match = pattern.exec(text);
      if (match) return { criterion: meaning, amount: jsonBigInt(match[1] ?? this.json.threshold) };
    }
    return { criterion, amount: undefined };
  }

  /** Describes how the frame is earned. Unknown requirements are shown as the back-end sent them. */
  get requirement(): string {
    const { criterion, amount } = this.goal;
    const plain = lookUp(plainRequirements, criterion);
    if (plain !== undefined) return tr(plain);
    const counted = lookUp(countedRequirements, criterion);
    if (counted === undefined || amount === undefined || amount < 0n) return this.text('requirement') ?? '';
    return tr(counted, [localizedInteger(String(amount))]);
  }

  isSame(other: AvatarFrame): boolean {
    return this === other || JSON.stringify(this.json) === JSON.stringify(other.json);
  }
}
