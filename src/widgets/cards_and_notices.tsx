import ErrorOutline from '@mui/icons-material/ErrorOutlineRounded';
import InfoOutlined from '@mui/icons-material/InfoOutlineRounded';
import { type ComponentType, type CSSProperties, type ReactNode, useEffect, useRef } from 'react';
import { useTr } from '../i18n/locale.ts';
import { Retranslated } from '../i18n/retranslated.tsx';
import { Picture } from '../toolkit/picture.tsx';
import styles from './cards_and_notices.module.css';

export const siteBrand = { title: 'Orvik Live' } as const;

export function SurfaceCard({
  padding,
  children,
  className,
}: {
  padding?: number;
  children: ReactNode;
  className?: string;
}) {
  return (
    <div className={className ? `${styles.card} ${className}` : styles.card} style={{ padding }}>
      {children}
    </div>
  );
}

type IconType = ComponentType<{ className?: string }>;

interface IconTileProps {
  icon: IconType;
  size: number;
  radius: number;
  iconSize: number;
  className?: string;
}

/** An icon on a rounded tile in the accent colour. */
export function IconTile({ icon: Icon, size, radius, iconSize, className = '' }: IconTileProps) {
  return (
    <span
      className={`${styles.tile} ${className}`}
      style={{ width: size, height: size, borderRadius: radius, fontSize: iconSize }}
    >
      <Icon className={styles.tileIcon} />
    </span>
  );
}

interface EmptyPanelProps {
  icon: IconType;
  /** A source text, translated here. */
  title: string;
  /** Already translated. */
  body: string;
  action?: ReactNode;
}

export function EmptyPanel({ icon, title, body, action }: EmptyPanelProps) {
  const tr = useTr();
  return (
    <SurfaceCard padding={24}>
      <div className={styles.empty}>
        <IconTile icon={icon} size={64} radius={22} iconSize={30} />
        <h2 className={styles.emptyTitle}>{tr(title)}</h2>
        <p className={styles.emptyBody}>
          <Retranslated text={body} />
        </p>
        {action && <div className={styles.emptyAction}>{action}</div>}
      </div>
    </SurfaceCard>
  );
}

export function InfoNotice({ text, error = false }: { text: string; error?: boolean }) {
  const Icon = error ? ErrorOutline : InfoOutlined;
  return (
    <div className={error ? `${styles.notice} ${styles.noticeError}` : styles.notice} role={error ? 'alert' : 'note'}>
      <Icon className={styles.noticeIcon} />
      <span>
        <Retranslated text={text} />
      </span>
    </div>
  );
}

/** The outcome of the user's last action. Scrolls into view when its text changes. */
export function OutcomeNotice({ text, error }: { text: string; error?: boolean }) {
  const place = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each new text
  useEffect(() => void place.current!.scrollIntoView({ block: 'nearest' }), [text]);
  return (
    <div ref={place} className={styles.answer}>
      <InfoNotice text={text} error={error} />
    </div>
  );
}

export function Tag({ label, color }: { label: string; color?: string }) {
  const tr = useTr();
  return (
    <span className={styles.tag} style={color ? ({ '--tone': color } as CSSProperties) : undefined}>
      {tr(label)}
    </span>
  );
}

export function SectionHeading({ title, body, eyebrow }: { title: string; body: string; eyebrow: string }) {
  const tr = useTr();
  return (
    <header className={styles.heading}>
      <p className={styles.eyebrow}>{tr(eyebrow)}</p>
      <h1 className={styles.headingTitle}>{tr(title)}</h1>
      <p className={styles.headingBody}>{tr(body)}</p>
    </header>
  );
}

export function OrvikBrand({ size, wordMark = false }: { size: number; wordMark?: boolean }) {
  const tr = useTr();
  return (
    <span className={styles.brand}>
      <Picture
        src="/assets/orvik/icon-192.png"
        alt={siteBrand.title}
        width={size}
        height={size}
        style={{ borderRadius: size * 0.28 }}
        placeholder={<span style={{ width: size, height: size }} />}
      />
      {wordMark && (
        <>
          <span className={styles.wordMark}>{tr('Orvik')}</span>
          <Tag label="LIVE" />
        </>
      )}
    </span>
  );
}
