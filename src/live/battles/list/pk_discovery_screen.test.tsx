/*
 * Renders the battle list in a browser against a fake back-end and checks that a click on whatever
 * element lies topmost over a card leads to the right live.
 */
import { ThemeProvider } from '@mui/material/styles';
import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { AppScope, type AppScopes } from '../../../scopes.tsx';
import { FakeBackend } from '../../../testing/fake_backend.ts';
import { orvikTheme } from '../../../theme.ts';
import { NavigatorView, PageNavigator } from '../../../toolkit/navigator.tsx';
import { PkDiscoveryScreen } from './pk_discovery_screen.tsx';

const side = (id: string, displayName: string) => ({ id, host: { id: displayName, displayName } });

test('a tap anywhere on a battle card opens the live', async () => {
  const battle = { id: 'b', status: 'active', challenger: side('sala-lia', 'Lia'), opponent: side('sala-noa', 'Noa') };
  const backend = new FakeBackend().on('GET', '/pk', () => ({ battles: [battle], nextCursor: null }));
  const navigator = new PageNavigator({
    generate: (name) => ({
      name,
      transition: 'none',
      // Other routes render just their own name, so the live can open without any data of its own.
      render: () => (name === '/pk' ? <PkDiscoveryScreen /> : name),
    }),
  });
  void navigator.open('/pk');
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={{ session: backend.session() } as unknown as AppScopes}>
      <ThemeProvider theme={orvikTheme}>
        <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
      </ThemeProvider>
    </AppScope>,
  );
  // Asks the browser which element a tap would hit, because another one lies over the portrait.
  await expect.element(page.getByText('Noa')).toBeVisible();
  const touched = () => {
    // Measured anew at each call, since the layout may still change between polls. The 2 pixels
    // move the point off the edge of the box, where a neighbour could be hit.
    const { x, y } = page.getByText('Noa').element().getBoundingClientRect();
    return document.elementFromPoint(x + 2, y + 2)!;
  };
  // With `content-visibility`, the card's content can't be hit before its first paint.
  await expect.poll(() => touched().closest('article')).not.toBeNull();
  // The name under the click is the opponent's, but the challenger's live `sala-lia` is expected,
  // as `entryFor` returns it for anyone but the challenger.
  (touched() as HTMLElement).click();
  await expect.poll(() => navigator.top.name).toBe('/live/sala-lia');
  root.unmount();
});
