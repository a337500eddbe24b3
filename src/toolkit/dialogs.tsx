import { MenuItem, MenuList } from '@mui/material';
import type { ReactNode } from 'react';
import styles from './dialogs.module.css';
import type { PageNavigator } from './page_stack.ts';
import { Popup } from './popup.tsx';
import type { StackRoute } from './stack_route.ts';

type Render = (route: StackRoute) => ReactNode;

interface DialogOptions {
  /**
   * Whether Escape and a tap outside close the dialog; "byKey" allows only Escape. Back always closes it, unless a
   * `usePopGuard` refuses.
   */
  dismissible?: boolean | 'byKey';
  /** The accessible name. Defaults to the first heading. */
  label?: string;
}

interface WideDialogOptions extends DialogOptions {
  /** The preferred width in pixels. Defaults to the width of the content. */
  width?: number;
  /** Draws no surface: the content brings its own and is centred on the screen. */
  bare?: boolean;
}

interface SheetOptions extends DialogOptions {
  dismissible?: boolean;
  maxWidth?: number;
  /** Adds padding for the system bars. */
  safeArea?: boolean;
  /** Allows nearly the full height of the page instead of slightly more than half. */
  tall?: boolean;
  /** The content starts with a picture that reaches the upper edge. The handle is drawn over it. */
  pictureFirst?: boolean;
}

/** Opens a dialog. Resolves with the value that it is closed with. */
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

/** Opens a bottom sheet, which can be pulled down to close it. Resolves with the value that it is closed with. */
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

/** Opens a menu beside an element. Resolves with the chosen value. */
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
            <MenuItem key={index} {...item} onClick={() => route.close(value)}>
              {icon && <span className={styles.icon}>{icon}</span>}
              {label}
            </MenuItem>
          ))}
        </MenuList>
      </Popup>
    ),
  });
}
