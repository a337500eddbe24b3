import { ThemeProvider } from '@mui/material/styles';
import { createRoot } from 'react-dom/client';
import type { ChatController } from '../chat/chat_controller.ts';
import { LiveRoomScreen } from '../live/page/live_room_screen.tsx';
import { AppScope, type AppScopes } from '../scopes.tsx';
import { Drafts } from '../session/drafts.ts';
import { orvikTheme } from '../theme.ts';
import { NavigatorView, PageNavigator } from '../toolkit/navigator.tsx';
import { ValueNotifier } from '../toolkit/notifier.ts';
import type { FakeLive } from './fake_live.ts';

/** Joins the live "sala" and shows its page. Other pages contain only their address. */
export async function showLivePage(live: FakeLive, chat?: ChatController) {
  await live.watch();
  const navigator = new PageNavigator({
    generate: (name) => ({
      name,
      transition: 'none',
      render: () => (name === '/live/sala' ? <LiveRoomScreen liveId="sala" handedOver={live.controller} /> : name),
    }),
  });
  void navigator.open('/live/sala');
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  const member = new ValueNotifier({ calls: { registerMediaRelease: () => () => {} }, chat });
  const session = live.backend.session({ id: 'me' });
  root.render(
    <AppScope value={{ session, drafts: new Drafts(session), member } as unknown as AppScopes}>
      <ThemeProvider theme={orvikTheme}>
        <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
      </ThemeProvider>
    </AppScope>,
  );
  return { navigator, root };
}
