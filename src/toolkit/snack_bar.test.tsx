import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SnackBarHost, showSnackBar } from './snack_bar.tsx';

test('a message goes after its time, also from under a resting mouse, but not while the keyboard is at its button', async () => {
  const onPress = vi.fn();
  createRoot(document.body.appendChild(document.createElement('div'))).render(<SnackBarHost />);
  showSnackBar('Saved');
  showSnackBar('Sent', { action: { label: 'Undo', onPress } });
  showSnackBar('Sent');

  await page.getByText('Saved').hover();
  await expect.element(page.getByRole('alert'), { timeout: 4000 }).toHaveTextContent('Sent');
  await userEvent.tab();
  await expect.element(page.getByRole('button', { name: 'Undo' })).toHaveFocus();
  await new Promise((resolve) => setTimeout(resolve, 4500));
  await userEvent.keyboard('{Enter}');
  expect(onPress).toHaveBeenCalledOnce();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});
