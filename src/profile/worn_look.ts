import { tr } from '../i18n/locale.ts';
import { membershipOf, type SvipDecoration } from '../svip/decoration.ts';

/** The places in a live that show what a user wears. */
export type LookSection = 'frames' | 'bubbles' | 'entrances' | 'badges';

/** Source texts. */
export const lookSections: Readonly<Record<LookSection, string>> = {
  frames: 'Molduras',
  bubbles: 'Balões',
  entrances: 'Entradas',
  badges: 'Insígnias',
};

/** For each place, the fields of the membership with the level of the worn style and whether it is shown. */
const appearanceKeys = {
  frames: { level: 'frameLevel', shows: 'showAvatarFrame', without: 'Sua moldura atual' },
  bubbles: { level: 'bubbleLevel', shows: 'showLiveBubble', without: 'Balão padrão' },
  entrances: { level: 'arrivalLevel', shows: 'showEntrance', without: 'Sem efeito de entrada' },
} as const;

export interface WornLook {
  /** The level of the worn style; 0 for none. */
  styleLevel: number;
  /** The name of the style, or the text if there is none. */
  status: string;
}

/** Returns what a member wears in one place of a live. */
export function wornLook(decoration: SvipDecoration, section: LookSection): WornLook {
  const { level } = membershipOf(decoration);
  if (section === 'badges') {
    return { styleLevel: level, status: level < 1 ? tr('Sem SVIP ativo') : tr('Insígnia SVIP {0}', [level]) };
  }
  const keys = appearanceKeys[section];
  const { appearance = {} } = decoration;
  const styleLevel = Math.min(appearance[keys.level] ?? decoration.styleLevel ?? 0, 10);
  const hasEnded = section === 'entrances' && (appearance.arrivalExpiresAt ?? 0) <= Date.now();
  if (level < 1 || styleLevel < 1 || appearance[keys.shows] === false || hasEnded) {
    return { styleLevel: 0, status: tr(keys.without) };
  }
  return { styleLevel, status: `${tr(lookSections[section])} · SVIP ${styleLevel}` };
}
