import { Backend } from './backend.ts';
import { Ledger } from './holdings.ts';
import { Visitor } from './visitor.ts';

const rooms = 60;
/** More rooms than there are different lives, so that the page has loaded all pictures after the first row. */
const counted = 15;
/** Chromium never frees a connection that is closed within its first milliseconds. Real networks aren't that fast. */
const roundTrip = 60;

/** Whether memory grows with the number of lives that were opened and left. */
export async function measureManyRooms({ app }: Backend): Promise<void> {
  const backend = await Backend.start(app, { roundTrip });
  try {
    await using visitor = await Visitor.arrive(backend);
    const page = await visitor.open('/');
    const devTools = await visitor.devTools(page);
    const cards = page.getByRole('main').getByRole('button', { name: /^Live de / });
    await cards.first().waitFor();
    const choice = await cards.count();
    const stage = page.locator('video[data-showing], [data-testid^=audio-seat-]').first();

    console.log(`What the page holds after opening and leaving ${rooms} rooms, garbage collected`);
    const ledger = new Ledger(devTools, 'rooms');
    for (let visited = 0; visited <= rooms; visited += 1) {
      if (visited % counted === 0) await ledger.write(visited);
      if (visited === rooms) break;
      await cards.nth(visited % choice).click();
      await stage.waitFor();
      await page.getByRole('button', { name: 'Sair da live' }).click();
      await stage.waitFor({ state: 'detached' });
    }
    await page.close();
    console.log(`  ${ledger.verdict('no growth after the fifteenth')}`);
  } finally {
    backend.stop();
  }
}
