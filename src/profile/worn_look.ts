import { readInstant } from '../data/instant.ts';
import { type JsonMap, jsonInt, jsonMap } from '../data/json.ts';
import { tr } from '../i18n/locale.ts';
import { membershipOf } from '../svip/decoration.ts';

/** The places of a live in which somebody's looks show. */
export type LookSection = 'frames' | 'bubbles' | 'entrances' | 'badges';

/** Source texts. */
export const lookSections: Readonly<Record<LookSection, string>> = {
  frames: 'Molduras',
  bubbles: 'Balões',
  entrances: 'Entradas',
  badges: 'Insígnias',
};

/** What the membership keeps for each place: the level whose style is worn, and whether it is worn at all. */
const appearanceKeys = {
  frames: { level: 'frameLevel', shows: 'showAvatarFrame', without: 'Sua moldura atual' },
  bubbles: { level: 'bubbleLevel', shows: 'showLiveBubble', without: 'Balão padrão' },
  entrances: { level: 'arrivalLevel', shows: 'showEntrance', without: 'Sem efeito de entrada' },
};

export interface WornLook {
  /** The level whose style is worn; 0 for none. */
  styleLevel: number;
  /** Its name, or what stands in its place. */
  status: string;
}

/** What somebody wears of their membership in one place of a live. */
export function wornLook(decoration: JsonMap, section: LookSection, now = Date.now()): WornLook {
  const { level } = membershipOf(decoration);
  if (section === 'badges') {
    return { styleLevel: level, status: level < 1 ? tr('Sem SVIP ativo') : tr('Insígnia SVIP {0}', [level]) };
  }
  const keys = appearanceKeys[section];
  const appearance = jsonMap(decoration.appearance);
  const styleLevel = Math.min(jsonInt(appearance[keys.level] ?? decoration.styleLevel), 10);
  const hasEnded = section === 'entrances' && (readInstant(appearance.arrivalExpiresAt) ?? 0) <= now;
  if (level < 1 || styleLevel < 1 || appearance[keys.shows] === false || hasEnded) {
    return { styleLevel: 0, status: tr(keys.without) };
  }
  return { styleLevel, status: `${tr(lookSections[section])} · SVIP ${styleLevel}` };
}
