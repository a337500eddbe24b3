import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { pause } from './pause.ts';
import { SnackBarHost, showSnackBar } from './snack_bar.tsx';

let root: Root;
beforeEach(() => {
  root = createRoot(document.body.appendChild(document.createElement('div')));
});
afterEach(() => root.unmount());

test('a snack bar closes after its time, also under a resting mouse, but not while its button has the focus', async () => {
  const onPress = vi.fn();
  root.render(<SnackBarHost />);
  showSnackBar('Saved');
  showSnackBar('Sent', { action: { label: 'Undo', onPress } });
  showSnackBar('Sent');

  await page.getByText('Saved').hover();
  await expect.element(page.getByRole('alert'), { timeout: 4000 }).toHaveTextContent('Sent');
  await userEvent.tab();
  await expect.element(page.getByRole('button', { name: 'Undo' })).toHaveFocus();
  await pause(4500);
  await userEvent.keyboard('{Enter}');
  expect(onPress).toHaveBeenCalledOnce();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('a snack bar that appears during a full-screen call stays for its whole time afterwards', async () => {
  const app = document.body.lastElementChild as HTMLElement;
  root.render(<SnackBarHost />);
  app.inert = true;
  showSnackBar('Bought');
  await pause(4500);
  app.inert = false;
  await pause(3000);
  await expect.element(page.getByRole('alert')).toHaveTextContent('Bought');
  await expect.element(page.getByRole('alert'), { timeout: 3000 }).not.toBeInTheDocument();
});

test('a snack bar closes when a page or popup opens over its page', async () => {
  root.render(<SnackBarHost routes={1} />);
  showSnackBar('Copied');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Copied');
  await pause(600);
  root.render(<SnackBarHost routes={2} />);
  await expect.element(page.getByRole('alert'), { timeout: 1500 }).not.toBeInTheDocument();
});
