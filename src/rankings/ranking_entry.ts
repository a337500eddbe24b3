import { isJsonMap, type JsonMap, jsonInt, jsonMap, jsonText } from '../data/json.ts';
import { tr } from '../i18n/locale.ts';
import { AvatarFrame } from '../people/avatar_frame.ts';
import { cutLongWords } from '../people/long_words.ts';
import type { SvipDecoration } from '../svip/decoration.ts';
import { orvikCoinLabel } from '../widgets/money.ts';

export type ScoreUnit = 'orvikcoins' | 'diamonds';

const plainDecimal = /^\d+(?:\.\d+)?$/;
const maxLevel = 10;

/** One place of a ranking. Anonymous users have no id, name, picture or frame. */
export class RankingEntry {
  /** 0 if the back-end gives none. */
  readonly rank: number;
  /** The SVIP level, from 0 to 10. */
  readonly level: number;
  /** Decimal text, so that no digit is lost. */
  readonly score: string;
  readonly scoreUnit: ScoreUnit;
  readonly anonymous: boolean;
  readonly id: string | undefined;
  readonly displayName: string | undefined;
  readonly avatarUrl: string | undefined;
  readonly frame: AvatarFrame | undefined;

  /** `pageUnit` applies if the entry itself has no unit. */
  constructor(json: JsonMap, pageUnit: ScoreUnit) {
    const user = jsonMap(json.user);
    const id = jsonText(user.id) ?? '';
    this.anonymous = json.anonymous === true || id === '';
    const shown = this.anonymous ? {} : user;
    this.id = this.anonymous ? undefined : id;
    const name = jsonText(shown.displayName);
    this.displayName = name === undefined ? undefined : cutLongWords(name);
    this.avatarUrl = typeof shown.avatarUrl === 'string' ? shown.avatarUrl : undefined;
    const frame = !this.anonymous && isJsonMap(json.frame) ? json.frame : undefined;
    this.frame = frame && new AvatarFrame(frame);
    const svip = isJsonMap(json.svip) ? json.svip : jsonMap(frame?.svip);
    this.level = Math.min(Math.max(jsonInt(svip.level), 0), maxLevel);
    const score = jsonText(json.score ?? json.diamonds) ?? '';
    this.score = plainDecimal.test(score) ? score : '0';
    this.rank = jsonInt(json.rank);
    this.scoreUnit = (json.scoreUnit ?? pageUnit) === 'orvikcoins' ? 'orvikcoins' : 'diamonds';
  }

  get name(): string {
    return this.anonymous ? tr('Usuário oculto') : (this.displayName ?? tr('Participante|ranking'));
  }

  get scoreLabel(): string {
    return orvikCoinLabel(this.score);
  }

  /** The score as screen reader text. */
  get scoreSemantics(): string {
    if (this.scoreUnit === 'orvikcoins')
      return tr(this.scoreLabel === '1' ? '{0} OrvikCoin' : '{0} OrvikCoins', [this.scoreLabel]);
    return tr(this.scoreLabel === '1' ? '{0} diamante' : '{0} diamantes', [this.scoreLabel]);
  }

  /** The fields that the SVIP name and badge components read. */
  get badge(): SvipDecoration {
    const isMember = this.level >= 1;
    return { level: this.level, benefits: { title: isMember, nickname: isMember && !this.anonymous } };
  }
}
