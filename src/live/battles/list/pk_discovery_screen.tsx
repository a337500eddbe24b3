/*
 * Shows the running battles as cards and polls for them only while the screen is visible. A
 * controller that lives as long as the component owns the list, the error and the cursor. The
 * component renders from a selected slice of that state, and asks for further pages through the
 * same controller.
 */
import Videocam from '@mui/icons-material/VideocamRounded';
import { useEffect, useState } from 'react';
import { BattleArtwork, DiscoveryEmptyState, DiscoveryHeading } from '../../../discovery/heading_and_empty_state.tsx';
import { useTr } from '../../../i18n/locale.ts';
import { Retranslated } from '../../../i18n/retranslated.tsx';
import { useApi } from '../../../scopes.tsx';
import { Button } from '../../../toolkit/button.tsx';
import { useNavigator } from '../../../toolkit/navigator.tsx';
import { useOnScreen } from '../../../toolkit/on_screen.ts';
import { sameShallow, useSelect } from '../../../toolkit/use_select.ts';
import { LoadingSpinner, LoadMore } from '../../../widgets/list_parts.tsx';
import { PkCard } from './battle_card.tsx';
import { PkDiscoveryController } from './pk_discovery_controller.ts';
import styles from './pk_discovery_screen.module.css';

/** The list of running battles. */
export function PkDiscoveryScreen() {
  const tr = useTr();
  const api = useApi();
  const onScreen = useOnScreen();
  // The initializer runs once per mount. A plain call would build another controller, with an
  // empty list, at every render.
  const [controller] = useState(() => new PkDiscoveryController(api));
  useEffect(() => {
    // Each start is paired with a pause, which runs when the screen is hidden or unmounted.
    if (!onScreen) return;
    controller.start();
    return () => controller.pause();
  }, [controller, onScreen]);
  // The selector returns a new object each time, so only a comparison field by field can tell that
  // nothing has changed.
  const { battles, loaded, error, hasMore } = useSelect(
    controller,
    ({ battles, loaded, error, nextCursor }) => ({ battles, loaded, error, hasMore: nextCursor !== undefined }),
    sameShallow,
  );
  // Battles that are already loaded stay visible below the error when a later poll fails. With an
  // empty list, an error ends the spinner just as a finished load does.
  return (
    <div className={styles.screen}>
      <DiscoveryHeading
        overline={tr('BATALHAS PK')}
        title={tr('Duas presenças. Uma batalha.')}
        text={tr('Entre na sala, acompanhe os dois lados e apoie seu favorito.')}
      />
      <p role="status" className={styles.error}>
        <Retranslated text={error} />
      </p>
      {battles.length > 0 ? (
        <ul className={styles.battles}>
          {battles.map((battle) => (
            <li key={battle.id}>
              <PkCard controller={controller} battle={battle} />
            </li>
          ))}
        </ul>
      ) : loaded || error ? (
        <NoBattles />
      ) : (
        <LoadingSpinner />
      )}
      {hasMore && (
        <LoadMore label={tr('Ver mais batalhas')} variant="outlined" onLoadMore={() => controller.loadMore()} />
      )}
    </div>
  );
}

function NoBattles() {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <DiscoveryEmptyState
      artwork={
        <div className={styles.artwork}>
          <BattleArtwork />
        </div>
      }
      title={tr('O próximo encontro começa com você.')}
      text={tr('Inicie uma live e convide outro streamer. As batalhas em andamento aparecem aqui automaticamente.')}
      action={
        <Button variant="contained" startIcon={<Videocam />} onClick={() => void navigator.open('/transmitir')}>
          {tr('Iniciar live')}
        </Button>
      }
    />
  );
}
