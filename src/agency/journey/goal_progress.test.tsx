import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { JsonMap } from '../../data/json.ts';
import { AgencyGoalProgress } from './goal_progress.tsx';

let root: Root;
afterEach(() => root.unmount());
function show(progress: JsonMap): void {
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(<AgencyGoalProgress progress={progress} />);
}

test('every figure with a target has a progress bar that never exceeds 100 %, and shows what is missing', async () => {
  show({
    diamonds: { target: 500, actual: 700, ratio: 1.4, remaining: 0 },
    minutes: { target: 60, actual: 48, ratio: 0.8, remaining: 12 },
    days: { target: 0, actual: 3 },
  });
  const bars = page.getByRole('progressbar');
  await expect.element(bars.first()).toHaveAccessibleName('Minutos observados');
  const read = bars.elements().map((bar) => [bar.ariaValueNow, bar.ariaValueText]);
  expect(read).toEqual([
    ['80', 'Faltam 12'],
    ['100', 'Objetivo alcançado'],
  ]);
});

test("a goal that isn't measured yet isn't shown as reached; without targets only the guidance is shown", async () => {
  show({ days: { target: 4, actual: 0, remaining: 0, measurementComplete: false } });
  const bar = page.getByRole('progressbar');
  await expect.element(bar).toHaveAttribute('aria-valuetext', 'Parcial · aguardando medição das lives externas');
  await expect.element(bar).toHaveAttribute('aria-valuenow', '0');
  root.unmount();
  show({ guidance: 'Ensaie às terças.' });
  await expect.element(page.getByText('Sua meta traz orientações, sem objetivo numérico.')).toBeVisible();
  await expect.element(page.getByText('Ensaie às terças.')).toBeVisible();
});
