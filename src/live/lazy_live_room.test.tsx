import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { AppScope, type AppScopes } from '../scopes.tsx';
import { MediaLive } from '../testing/media_live.ts';
import { NavigatorView, PageNavigator } from '../toolkit/navigator.tsx';
import { LazyLiveRoom } from './lazy_live_room.tsx';

test('a host who leaves before the page of the new live has loaded is no longer on air', async () => {
  const live = new MediaLive();
  live.host();
  const { controller, backend } = live;
  await controller.publishing.prepareCamera();
  expect(await controller.publishing.publish('Boa noite', 'Conversa')).toBe(true);
  const tracks = controller.media.local.stream!.getTracks();

  const navigator = new PageNavigator({
    generate: (name) => ({ name, render: () => <LazyLiveRoom liveId="minha" handedOver={controller} /> }),
  });
  void navigator.open('/live/minha');
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  flushSync(() =>
    root.render(
      <AppScope value={{ session: backend.session({ id: 'me' }) } as unknown as AppScopes}>
        <NavigatorView navigator={navigator} renderFailure={() => null} />
      </AppScope>,
    ),
  );
  expect(document.querySelector('[aria-label="Sair da live"]')).not.toBeNull();
  expect(tracks.every(({ readyState }) => readyState === 'live')).toBe(true);
  root.unmount();
  await vi.waitFor(() => expect(tracks.every(({ readyState }) => readyState === 'ended')).toBe(true));
  expect(live.count('POST', '/lives/minha/end')).toBe(1);
  live.close();
});
