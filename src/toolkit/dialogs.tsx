import { MenuItem, MenuList } from '@mui/material';
import type { ReactNode } from 'react';
import styles from './dialogs.module.css';
import type { PageNavigator } from './page_stack.ts';
import { Popup } from './popup.tsx';
import type { StackRoute } from './stack_route.ts';

type Render = (route: StackRoute) => ReactNode;

interface DialogOptions {
  /** Whether a tap beside it and Escape close it; "byKey" is Escape alone. Back always does, unless a guard refuses. */
  dismissible?: boolean | 'byKey';
  /** Its name for people who don't see it. Without one, its first heading serves. */
  label?: string;
}

interface WideDialogOptions extends DialogOptions {
  /** How wide it is where the screen has the room. Without it, as wide as its content. */
  width?: number;
  /** The content brings its own surface; it is placed in the middle of the whole screen. */
  bare?: boolean;
}

interface SheetOptions extends DialogOptions {
  dismissible?: boolean;
  maxWidth?: number;
  /** Keeps the content clear of the system's bars. */
  safeArea?: boolean;
  /** May cover nearly the whole page; otherwise a little more than half of it. */
  tall?: boolean;
  /** The content begins with a picture, which reaches up to the sheet's edge: its handle lies over it. */
  pictureFirst?: boolean;
}

/** Opens a dialog over everything; the promise gives what it is closed with. */
export function showDialog<T = unknown>(
  navigator: PageNavigator,
  render: Render,
  { dismissible, label, width, bare }: WideDialogOptions = {},
): Promise<T | undefined> {
  const style = width === undefined ? undefined : { width: `min(${width}px, 100% - 32px)`, maxWidth: 'none' };
  return navigator.pushPopup<T>({
    kind: 'dialog',
    dismissible: dismissible !== false,
    render: (route) => (
      <Popup
        route={route}
        className={bare ? `${styles.dialog} ${styles.bare}` : styles.dialog}
        label={label}
        style={style}
        ignoresTapsBeside={dismissible === 'byKey'}
      >
        {render(route)}
      </Popup>
    ),
  });
}

/** Opens a sheet that rises from the lower edge and can be pulled down again. */
export function showSheet<T = unknown>(
  navigator: PageNavigator,
  render: Render,
  { maxWidth, safeArea, tall, pictureFirst, dismissible, label }: SheetOptions = {},
): Promise<T | undefined> {
  const className = [styles.sheet, safeArea && styles.safe, tall && styles.tall, pictureFirst && styles.pictureFirst]
    .filter(Boolean)
    .join(' ');
  return navigator.pushPopup<T>({
    kind: 'sheet',
    dismissible,
    render: (route) => (
      <Popup route={route} className={className} label={label} style={{ maxWidth }}>
        <div className={styles.handle} />
        <div className={styles.sheetContent}>{render(route)}</div>
      </Popup>
    ),
  });
}

interface MenuChoice<T> {
  value: T;
  label: ReactNode;
  icon?: ReactNode;
  selected?: boolean;
  disabled?: boolean;
}

/** Opens a menu beside an element; the promise gives the chosen value. */
export function showMenu<T>(
  navigator: PageNavigator,
  anchor: Element,
  items: ReadonlyArray<MenuChoice<T>>,
): Promise<T | undefined> {
  return navigator.pushPopup<T>({
    kind: 'menu',
    render: (route) => (
      <Popup route={route} className={styles.menu} anchor={anchor}>
        <MenuList autoFocusItem onKeyDown={(event) => event.key === 'Tab' && route.dismiss()}>
          {items.map(({ value, label, icon, ...item }, index) => (
            <MenuItem
              key={index}
              {...item}
              // A menu may lie over what opened it, which the second half of a double click was meant for.
              onClick={(event) => event.detail < 2 && route.close(value)}
            >
              {icon && <span className={styles.icon}>{icon}</span>}
              {label}
            </MenuItem>
          ))}
        </MenuList>
      </Popup>
    ),
  });
}
