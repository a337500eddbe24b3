import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';
import { ChipStrip } from './chip_strip.tsx';

const chips = Array.from({ length: 8 }, (_, id) => ({ id: String(id), label: `Category ${id}` }));

test.each(['ltr', 'rtl'])(
  'in a page that is read %s the arrows lead to the end of a long strip and back',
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
    await expect.poll(() => isVisible('0')).toBe(true);
    for (const [arrow, end] of [
      ['Próximas categorias', '7'],
      ['Categorias anteriores', '0'],
    ] as const) {
      await expect
        .poll(
          () => {
            place.querySelector<HTMLElement>(`[aria-label="${arrow}"]`)!.click();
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
