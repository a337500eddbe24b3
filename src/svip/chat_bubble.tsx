import { type CSSProperties, type ReactNode, type Ref, useMemo, useRef } from 'react';
import { PaintedCover } from '../toolkit/painting.tsx';
import { Picture } from '../toolkit/picture.tsx';
import { liveChatTextSpan } from '../widgets/live_chat_text.tsx';
import { shopBubbleArt } from './art/shop_bubble_art.ts';
import styles from './chat_bubble.module.css';
import { membershipOf, type SvipDecoration } from './decoration.ts';
import { laidWords } from './laid_words.ts';
import { levelLook } from './level_looks.ts';
import { type ShopBubbleLook, shopBubbleLook } from './shop_bubble_looks.ts';
import { SvipLiveBadge } from './svip_live_badge.tsx';
import { SvipLiveName } from './svip_live_name.tsx';
import { shiningLevel, TextSheen } from './text_sheen.tsx';

interface ChatBubbleProps {
  decoration: SvipDecoration;
  name: string;
  text: string;
  /** 30 pixels in a compact bubble, otherwise 48. */
  avatar: ReactNode;
  /** The smaller version for chat over the video. */
  compact: boolean;
  animate: boolean;
  /**
   * Without art, the bubble has a plain border. Used for new messages in a fast chat until they have stayed for a
   * moment.
   */
  hasArt?: boolean;
  /** Called when the text is pressed. */
  onPress?: () => void;
}

/** Returns the level of the user's bubble in lives; 0 for none. */
function bubbleLevelOf({ appearance, styleLevel = 0 }: SvipDecoration): number {
  return appearance?.bubbleLevel ?? styleLevel;
}

/** Whether the user has a bubble of their own, from the shop or the membership. */
export function hasOwnBubble(decoration: SvipDecoration): boolean {
  const level = bubbleLevelOf(decoration);
  return decoration.shopBubble !== undefined || (level >= 1 && level <= 10);
}

/** A chat message of a live in the sender's own bubble. */
export function OwnChatBubble(props: ChatBubbleProps) {
  const { shopBubble } = props.decoration;
  return shopBubble ? <ShopChatBubble {...props} bubbleId={shopBubble.id} /> : <SvipLiveBubbleArt {...props} />;
}

/** A bubble from the shop. */
export function ShopChatBubble({ bubbleId, ...props }: ChatBubbleProps & { bubbleId: string }) {
  const { avatar, compact, animate, hasArt = true } = props;
  const look = shopBubbleLook(bubbleId);
  const art = shopBubbleArt(look);
  return (
    <div className={`${styles.row} ${styles.sizes} ${compact ? styles.compact : ''}`}>
      {avatar}
      <div
        className={`${styles.bubble} ${styles.shop}`}
        style={surfaceOf(look.surface, {
          '--edge': look.border[0],
          '--glow': look.glow,
          '--name-color': '#f0d7ab',
          '--said-color': '#fff3e3',
        })}
      >
        <Words {...props} />
        {(look.frameWidth === undefined || !hasArt) && <Picture className={styles.still} src={stillOf(look)} />}
        {hasArt && (
          <PaintedCover painter={compact ? art.compact : art.regular} clock={animate ? look.loopDuration : undefined} />
        )}
      </div>
    </div>
  );
}

/** The bubble of a level. If the user has hidden it, the message has a plain dark bubble, still with badge and name. */
export function SvipLiveBubbleArt(props: ChatBubbleProps) {
  const { decoration, avatar, compact, animate, hasArt = true } = props;
  const { level } = membershipOf(decoration);
  const bubbleLevel = Math.min(Math.max(bubbleLevelOf(decoration), 0), 10);
  const isShown = level >= 1 && bubbleLevel >= 1 && decoration.appearance?.showLiveBubble !== false;
  const { color, bubble } = levelLook(bubbleLevel);
  const { surface, text, trim, room, loopDuration } = bubble;
  const size = compact ? 'compact' : 'regular';
  const words = useRef<HTMLSpanElement>(null);
  const painter = useMemo(() => trim.around?.(size, () => laidWords(words.current!)) ?? trim[size], [trim, size]);
  const free = (sizes?: readonly number[]) => sizes && `${sizes[compact ? 0 : 1]}px`;
  const isShining = isShown && animate && bubbleLevel >= shiningLevel;
  return (
    <div
      className={`${styles.bubble} ${styles.member} ${styles.sizes} ${isShown ? '' : styles.plain} ${compact ? styles.compact : ''}`}
      style={
        isShown
          ? surfaceOf(surface, {
              '--edge': color,
              '--said-color': text,
              '--end': free(room.end),
              '--above': free(room.above),
              '--beside': free(room.beside),
              '--widest': free(room.maxWidth),
            })
          : undefined
      }
    >
      {avatar}
      <Words {...props} ref={words} loopDuration={isShining ? loopDuration : undefined} />
      {isShown && hasArt && <PaintedCover painter={painter} clock={animate ? loopDuration : undefined} />}
    </div>
  );
}

const stillOf = ({ id, frameWidth }: ShopBubbleLook) =>
  `/assets/orvik/bubbles/${id}${frameWidth === undefined ? '' : '-poster'}.png`;

function surfaceOf([from, middle, to]: readonly string[], more: Record<string, string | undefined>): CSSProperties {
  return { '--from': from, '--middle': middle, '--to': to, ...more } as CSSProperties;
}

interface WordsProps extends ChatBubbleProps {
  /** The element that contains the text. */
  ref?: Ref<HTMLSpanElement>;
  /** The interval of the light that runs over the text, in milliseconds. */
  loopDuration?: number;
}

function Words({ ref, decoration, name, text, compact, animate, loopDuration, onPress }: WordsProps) {
  const said = liveChatTextSpan(text);
  const words = (
    <>
      <span className={styles.header}>
        <SvipLiveBadge decoration={decoration} compact={compact} animate={animate} />
        <SvipLiveName decoration={decoration} name={name} maxLines={1} animate={animate} className={styles.name} />
      </span>
      <span ref={ref} className={styles.room}>
        <bdi className={styles.said}>{said}</bdi>
        {loopDuration !== undefined && (
          <TextSheen className={styles.said} loopDuration={loopDuration} after={0} opacity={0.62}>
            {said}
          </TextSheen>
        )}
      </span>
    </>
  );
  if (!onPress) return <p className={styles.words}>{words}</p>;
  return (
    <button type="button" className={styles.words} onClick={onPress}>
      {words}
    </button>
  );
}
