import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';
import { ChipStrip } from './chip_strip.tsx';

const chips = Array.from({ length: 8 }, (_, id) => ({ id: String(id), label: `Category ${id}` }));

test.each(['ltr', 'rtl'])(
  'in a page that is read %s, an arrow leads to the end of a long strip, and then one back',
  async (direction) => {
    const place = document.body.appendChild(document.createElement('div'));
    place.dir = direction;
    place.style.width = '400px';
    const root = createRoot(place);
    root.render(<ChipStrip label="Categories" chips={chips} current="0" testId="chip" onChoose={() => {}} />);
    const isVisible = (id: string) => {
      const chip = place.querySelector(`[data-testid=chip-${id}]`)?.getBoundingClientRect();
      const { left, right } = place.getBoundingClientRect();
      return chip !== undefined && chip.left >= left - 1 && chip.right <= right + 1;
    };
    const arrow = (label: string) => place.querySelector<HTMLElement>(`[aria-label="${label}"]`)!;
    const [next, previous] = ['Próximas categorias', 'Categorias anteriores'];
    for (const [towards, back, end] of [
      [next, previous, '7'],
      [previous, next, '0'],
    ] as const) {
      await expect.poll(() => [arrow(towards).checkVisibility(), arrow(back).checkVisibility()]).toEqual([true, false]);
      await expect
        .poll(
          () => {
            arrow(towards).click();
            return isVisible(end);
          },
          { interval: 400 },
        )
        .toBe(true);
    }
    root.unmount();
    place.remove();
  },
);
