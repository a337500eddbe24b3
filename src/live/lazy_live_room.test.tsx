import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { AppScope, type AppScopes } from '../scopes.tsx';
import { MediaLive } from '../testing/media_live.ts';
import { NavigatorView, PageNavigator } from '../toolkit/navigator.tsx';
import { ValueNotifier } from '../toolkit/notifier.ts';
import { LazyLiveRoom } from './lazy_live_room.tsx';

test('before the page of a new live has loaded, its host can answer a call unheard and leave', async () => {
  const live = new MediaLive();
  live.host();
  const { controller, backend } = live;
  await controller.publishing.prepareCamera();
  expect(await controller.publishing.publish('Boa noite', 'Conversa')).toBe(true);
  const tracks = controller.media.local.stream!.getTracks();

  const registerMediaRelease = vi.fn<(release: (video: boolean) => Promise<void>) => () => void>(() => () => {});
  const member = new ValueNotifier({ calls: { registerMediaRelease } });
  const scopes = { session: backend.session({ id: 'me' }), member } as unknown as AppScopes;
  const navigator = new PageNavigator({
    generate: (name) => ({ name, render: () => <LazyLiveRoom liveId="minha" handedOver={controller} /> }),
  });
  void navigator.open('/live/minha');
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  flushSync(() =>
    root.render(
      <AppScope value={scopes}>
        <NavigatorView navigator={navigator} renderFailure={() => null} />
      </AppScope>,
    ),
  );
  expect(tracks.every(({ readyState, enabled }) => readyState === 'live' && enabled)).toBe(true);
  void registerMediaRelease.mock.calls[0]![0](true);
  expect(tracks.some(({ readyState, enabled }) => readyState === 'live' && enabled)).toBe(false);
  root.unmount();
  await vi.waitFor(() => expect(tracks.every(({ readyState }) => readyState === 'ended')).toBe(true));
  expect(live.count('POST', '/lives/minha/end')).toBe(1);
  live.close();
});
