import { Tooltip } from '@mui/material';
import type { ReactNode } from 'react';
import { IconButton } from '../toolkit/button.tsx';
import styles from './wallet_heading.module.css';

interface WalletHeadingProps {
  mark?: ReactNode;
  /** Both already translated. */
  title: string;
  subtitle: string;
  /** Buttons beside the title. */
  children: ReactNode;
}

export function WalletHeading({ mark, title, subtitle, children }: WalletHeadingProps) {
  return (
    <header className={styles.heading}>
      {mark}
      <h1>{title}</h1>
      <span className={styles.buttons}>{children}</span>
      <p>{subtitle}</p>
    </header>
  );
}

interface HeadingButtonProps {
  label: string;
  disabled?: boolean;
  onClick: () => void;
  /** The icon. */
  children: ReactNode;
}

export function HeadingButton({ label, ...button }: HeadingButtonProps) {
  return (
    <Tooltip title={label}>
      {/* Disabled buttons have no mouse events, so the tooltip is attached to this element. */}
      <span>
        <IconButton aria-label={label} {...button} />
      </span>
    </Tooltip>
  );
}
