import { MenuItem, MenuList } from '@mui/material';
import { type CSSProperties, type ReactNode, useLayoutEffect, useRef } from 'react';
import styles from './dialogs.module.css';
import type { PageNavigator, StackRoute } from './page_stack.ts';

export interface DialogOptions {
  /** A tap beside it, Escape and Back close it (Back does in any case, unless a guard refuses). */
  dismissible?: boolean;
  /** Its name for people who don't see it, when it shows no title. */
  label?: string;
}

/** Opens a dialog over everything; the promise gives what it was closed with. */
export function showDialog<T = unknown>(
  navigator: PageNavigator,
  render: (route: StackRoute) => ReactNode,
  { dismissible = true, label }: DialogOptions = {},
): Promise<T | undefined> {
  return navigator.pushPopup<T>({
    kind: 'dialog',
    dismissible,
    render: (route) => (
      <Popup route={route} className={styles.dialog} label={label}>
        {render(route)}
      </Popup>
    ),
  });
}

export interface SheetOptions {
  maxWidth?: number;
  /** Keeps the content clear of the system's bars. */
  safeArea?: boolean;
  dismissible?: boolean;
  label?: string;
}

/** Opens a sheet that rises from the lower edge and can be pulled down again. */
export function showSheet<T = unknown>(
  navigator: PageNavigator,
  render: (route: StackRoute) => ReactNode,
  { maxWidth, safeArea = false, dismissible = true, label }: SheetOptions = {},
): Promise<T | undefined> {
  return navigator.pushPopup<T>({
    kind: 'sheet',
    dismissible,
    render: (route) => (
      <Popup
        route={route}
        className={`${styles.sheet} ${safeArea ? styles.safe : ''}`}
        label={label}
        style={{ maxWidth }}
      >
        <div className={styles.handle} aria-hidden />
        {render(route)}
      </Popup>
    ),
  });
}

export interface MenuEntry<T> {
  value: T;
  label: ReactNode;
  icon?: ReactNode;
  disabled?: boolean;
  selected?: boolean;
}

/** Opens a menu at an element; the promise gives the chosen value. */
export function showMenu<T>(
  navigator: PageNavigator,
  anchor: Element,
  items: readonly MenuEntry<T>[],
): Promise<T | undefined> {
  const place = anchor.getBoundingClientRect();
  return navigator.pushPopup<T>({
    kind: 'menu',
    render: (route) => (
      <Popup route={route} className={styles.menu} style={{ top: place.bottom, left: place.left }}>
        <MenuList autoFocusItem>
          {items.map((item, index) => (
            <MenuItem
              key={index}
              disabled={item.disabled}
              selected={item.selected}
              onClick={() => route.close(item.value)}
            >
              {item.icon}
              {item.label}
            </MenuItem>
          ))}
        </MenuList>
      </Popup>
    ),
  });
}

function Popup({
  route,
  className,
  label,
  style,
  children,
}: {
  route: StackRoute;
  className?: string;
  label?: string;
  style?: CSSProperties;
  children: ReactNode;
}) {
  const surface = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (!surface.current?.contains(document.activeElement)) surface.current?.focus({ preventScroll: true });
  }, []);
  return (
    <div className={styles.frame}>
      <div
        className={styles.barrier}
        aria-hidden
        onClick={() => {
          if (route.dismissible && route.isTop) route.close();
        }}
      />
      <div
        ref={surface}
        role={route.kind === 'menu' ? undefined : 'dialog'}
        aria-modal
        aria-label={label}
        tabIndex={-1}
        className={`${styles.surface} ${className}`}
        style={style}
      >
        {children}
      </div>
    </div>
  );
}
