import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import { SnackBarHost } from '../toolkit/snack_bar.tsx';

/** Renders snack bars, for tests of controllers that report an outcome. */
export function renderSnackBars(): void {
  createRoot(document.body.appendChild(document.createElement('div'))).render(createElement(SnackBarHost));
}
