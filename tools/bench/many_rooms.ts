import { Ledger } from './holdings.ts';
import type { Visitor } from './visitor.ts';

const rooms = 50;
const counted = 10;

/** Whether a page that opens room after room gives back what each has taken. */
export async function measureManyRooms(visitor: Visitor): Promise<void> {
  const page = await visitor.open('/');
  const devTools = await visitor.devTools(page);
  const cards = page.getByRole('main').getByRole('button', { name: /^Live de / });
  await cards.first().waitFor();
  const choice = await cards.count();

  console.log(`What the page holds after opening and leaving ${rooms} rooms, garbage collected`);
  const ledger = new Ledger(devTools, 'rooms');
  for (let visited = 0; visited <= rooms; visited += 1) {
    if (visited % counted === 0) await ledger.write(visited);
    if (visited === rooms) break;
    await cards.nth(visited % choice).click();
    await page.locator('video[data-showing]').waitFor();
    await page.getByRole('button', { name: 'Sair da live' }).click();
    await page.locator('video[data-showing]').waitFor({ state: 'detached' });
  }
  await page.close();
  console.log(`  ${ledger.verdict('no growth after the tenth')}`);
}
