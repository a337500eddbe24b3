import { readDate } from '../data/instant.ts';
import { type JsonMap, jsonInt, jsonText } from '../data/json.ts';
import { mediumDate } from '../i18n/format.ts';
import { tr } from '../i18n/locale.ts';
import type { AvatarFrame } from '../people/avatar_frame.ts';

export type ContentSection = 'frames' | 'bubbles' | 'entrances' | 'badges' | 'gifts';

/** What the shop sells besides frames. */
export type BoughtSection = 'bubbles' | 'entrances';

/** The change to request when the user puts an item on. */
type ContentChoice =
  | { kind: 'frame'; id: string }
  | { kind: 'bought'; section: BoughtSection; id: string | null }
  | { kind: 'svip'; changes: JsonMap };

export type ItemPreview =
  | { kind: 'frame'; frame: AvatarFrame }
  | { kind: 'shopBubble'; id: string }
  | { kind: 'shopEntrance'; imageUrl: string }
  | { kind: 'plainBubble' | 'noEntrance' }
  | { kind: 'svipFrame' | 'svipBubble' | 'svipEntrance'; level: number };

export interface ContentItem {
  key: string;
  title: string;
  subtitle: string;
  preview: ItemPreview;
  inUse: boolean;
  choice: ContentChoice;
}

export interface OwnedLooks {
  frames: readonly AvatarFrame[];
  /** The shop's chat bubbles and entrances, owned or not. */
  shop: Readonly<Record<BoughtSection, readonly JsonMap[]>>;
  /** The unexpired styles of the SVIP membership. */
  styles: ReadonlyArray<{ level: number; json: JsonMap }>;
  preferences: JsonMap;
  /** The level whose style is worn unless `preferences` name another one. */
  equippedLevel: number;
}

export function listContent(section: ContentSection, looks: OwnedLooks): ContentItem[] {
  if (section === 'frames') return [...ownedFrames(looks), ...svipFrames(looks)];
  if (section === 'bubbles' || section === 'entrances') return bubblesOrEntrances(section, looks);
  return [];
}

/** While the membership's frame is shown, it hides the chosen one. */
function showsSvipFrame({ styles, preferences }: OwnedLooks): boolean {
  return styles.length > 0 && preferences.showAvatarFrame !== false;
}

function ownedFrames(looks: OwnedLooks): ContentItem[] {
  // The collection also contains the membership's frames, but here `svipFrames` lists them.
  const isOfMembership = ({ id }: AvatarFrame) => looks.styles.some(({ level }) => id === `svip-${level}`);
  return looks.frames
    .filter((frame) => frame.enabled && frame.owned && !isOfMembership(frame))
    .map((frame) => ({
      key: `frame-${frame.id}`,
      title: frame.name,
      subtitle: frame.sourceLabel,
      preview: { kind: 'frame', frame },
      inUse: !showsSvipFrame(looks) && frame.equipped,
      choice: { kind: 'frame', id: frame.id },
    }));
}

function svipFrames(looks: OwnedLooks): ContentItem[] {
  const worn = wornStyle(looks, 'frameStyleLevel');
  return looks.styles.map(({ level, json }) => ({
    key: `svip-frame-${level}`,
    title: `SVIP ${level}`,
    subtitle: expiryLabel(json),
    preview: { kind: 'svipFrame', level },
    inUse: showsSvipFrame(looks) && level === worn,
    choice: { kind: 'svip', changes: { showAvatarFrame: true, frameStyleLevel: level } },
  }));
}

function bubblesOrEntrances(section: BoughtSection, looks: OwnedLooks): ContentItem[] {
  const isBubbles = section === 'bubbles';
  const { styles, preferences } = looks;
  const [showKey, levelKey] = isBubbles
    ? (['showLiveBubble', 'bubbleStyleLevel'] as const)
    : (['showEntrance', 'arrivalStyleLevel'] as const);
  const bought = looks.shop[section].filter(({ owned, enabled }) => owned === true && enabled === true);
  const wearsBought = bought.some(({ equipped }) => equipped === true);
  const worn = wornStyle(looks, levelKey);
  const items: ContentItem[] = [];
  if (styles.length > 0 || bought.length > 0) {
    items.push({
      key: `${section}-default`,
      title: isBubbles ? tr('Balão padrão') : tr('Sem efeito de entrada'),
      subtitle: '',
      preview: { kind: isBubbles ? 'plainBubble' : 'noEntrance' },
      inUse: !wearsBought && (styles.length === 0 || preferences[showKey] === false),
      choice:
        styles.length > 0 ? { kind: 'svip', changes: { [showKey]: false } } : { kind: 'bought', section, id: null },
    });
  }
  for (const look of bought) {
    const id = jsonText(look.id) ?? '';
    items.push({
      key: `shop-${isBubbles ? 'bubble' : 'entrance'}-${id}`,
      title: tr(jsonText(look.name) ?? ''),
      subtitle: expiryLabel(look),
      preview: isBubbles
        ? { kind: 'shopBubble', id }
        : { kind: 'shopEntrance', imageUrl: jsonText(look.imageUrl) ?? '' },
      inUse: look.equipped === true,
      choice: { kind: 'bought', section, id },
    });
  }
  for (const { level, json } of styles) {
    items.push({
      key: `${section}-svip-${level}`,
      title: `SVIP ${level}`,
      subtitle: expiryLabel(json),
      preview: { kind: isBubbles ? 'svipBubble' : 'svipEntrance', level },
      inUse: !wearsBought && preferences[showKey] !== false && level === worn,
      choice: { kind: 'svip', changes: { [showKey]: true, [levelKey]: level } },
    });
  }
  return items;
}

/** The level whose style is worn: the one chosen in this preference, or else the general one. */
function wornStyle({ styles, preferences, equippedLevel }: OwnedLooks, key: string): number {
  const isActive = (wanted: number) => styles.some(({ level }) => level === wanted);
  const chosen = jsonInt(preferences[key]);
  if (isActive(chosen)) return chosen;
  return isActive(equippedLevel) ? equippedLevel : 0;
}

function expiryLabel(look: JsonMap): string {
  const end = readDate(look.expiresAt);
  if (end) return tr('Disponível até {0}', [mediumDate(end)]);
  return look.permanent === true ? tr('Permanente') : '';
}
