import Explore from '@mui/icons-material/ExploreRounded';
import FavoriteBorder from '@mui/icons-material/FavoriteBorderRounded';
import { useTr } from '../i18n/locale.ts';
import { Button } from '../toolkit/button.tsx';
import { useNavigator } from '../toolkit/navigator.tsx';
import { FailedRefresh, LoadingBar, LoadMore } from '../widgets/list_parts.tsx';
import styles from './following_screen.module.css';
import { DiscoveryEmptyState, DiscoveryHeading } from './heading_and_empty_state.tsx';
import { LiveGrid, LiveGridSkeleton } from './live_grid.tsx';
import type { LiveListProps } from './lives_for_screen.tsx';

/** The page "Seguindo": running lives of the people whom the user follows. */
export function FollowingScreen({ wide, lives, loading, error, onRefresh, onLoadMore }: LiveListProps) {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <div className={styles.screen}>
      <DiscoveryHeading
        overline={tr('SEGUINDO')}
        title={tr('Perto de quem você gosta.')}
        text={tr('As lives de quem você segue, em um só lugar.')}
      />
      {loading && <LoadingBar label={tr('Buscando lives de quem você segue')} />}
      {error && <FailedRefresh text={error} onRefresh={onRefresh} />}
      {lives.length > 0 && <LiveGrid lives={lives} wide={wide} />}
      {loading && <LiveGridSkeleton wide={wide} />}
      {lives.length === 0 && !loading && !error && (
        <DiscoveryEmptyState
          icon={FavoriteBorder}
          title={tr('Nenhuma live de quem você segue agora.')}
          text={tr('Siga criadores durante as lives. Quando estiverem ao vivo, aparecerão aqui.')}
          action={
            <Button variant="outlined" startIcon={<Explore />} onClick={() => void navigator.open('/')}>
              {tr('Explorar lives')}
            </Button>
          }
        />
      )}
      {onLoadMore && <LoadMore label={tr('Carregar mais')} variant="outlined" onLoadMore={onLoadMore} />}
    </div>
  );
}
