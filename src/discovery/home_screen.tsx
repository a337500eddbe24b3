import ArrowForward from '@mui/icons-material/ArrowForwardRounded';
import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import Bolt from '@mui/icons-material/BoltRounded';
import Videocam from '@mui/icons-material/VideocamRounded';
import { startTransition, useEffect, useState } from 'react';
import { withTimeout } from '../device/timeout.ts';
import { useTr } from '../i18n/locale.ts';
import { prepareLiveRoom } from '../live/lazy_live_room.tsx';
import { Button } from '../toolkit/button.tsx';
import { useKeptState } from '../toolkit/kept_state.ts';
import { useNavigator } from '../toolkit/navigator.tsx';
import { FailedRefresh, LoadingBar, LoadMore } from '../widgets/list_parts.tsx';
import { categoriesWithinText, everyCategory, livesOfCategory } from './categories.ts';
import { CategoryChips } from './category_chips.tsx';
import { DiscoveryEmptyState } from './heading_and_empty_state.tsx';
import styles from './home_screen.module.css';
import { BattleFeature, HomeHero } from './lazy_home_hero.ts';
import { LiveGrid, LiveGridSkeleton } from './live_grid.tsx';
import { LiveStrip } from './live_strip.tsx';
import type { LiveListProps } from './lives_for_screen.tsx';
import { orderLiveCatalog } from './order_of_lives.ts';
import { visibleImagesLoaded } from './visible_images.ts';

/** The number of lives on the first screen. They are rendered first, and the rest after their covers have loaded. */
const firstScreen = 6;
const maxHeadStart = 1_000;

/** The home page: all running lives. */
export function HomeScreen({ wide, lives, loading, error, onRefresh, onLoadMore }: LiveListProps) {
  const tr = useTr();
  const [category, setCategory] = useKeptState('category', everyCategory);
  const [drawn, setDrawn] = useState(firstScreen);
  useEffect(() => {
    if (loading) return;
    const seen = visibleImagesLoaded();
    const drawRest = () => startTransition(() => setDrawn(Infinity));
    void withTimeout(seen, maxHeadStart).then(drawRest, drawRest);
    void seen.then(prepareLiveRoom);
  }, [loading]);
  // Sorted again here, because a highlight may have ended since the list was loaded.
  const entries = orderLiveCatalog(lives);
  const visible = livesOfCategory(entries, category);
  const chips = <CategoryChips selected={category} onSelect={setCategory} wide={wide} />;
  const heading = (
    <div className={styles.heading}>
      <h2 className={styles.headingTitle}>{tr('Acontecendo agora')}</h2>
      {/* Hidden while the number is unknown. */}
      {(entries.length > 0 || !(loading || error)) && (
        <span className={styles.count}>{tr('{0} ao vivo', [visible.length])}</span>
      )}
    </div>
  );
  return (
    <div className={styles.home} data-wide={wide || undefined}>
      {wide ? (
        <>
          <Welcome />
          <div className={styles.features}>
            {loading ? <div className={styles.heroPlace} /> : <HomeHero entry={entries[0]} />}
            <BattleFeature />
          </div>
          {heading}
          {chips}
        </>
      ) : (
        <>
          <div className={styles.strip}>
            <LiveStrip lives={entries.slice(0, drawn)} />
          </div>
          {chips}
          {heading}
        </>
      )}
      {loading && <LoadingBar label={tr('Buscando lives')} />}
      {error && <FailedRefresh text={error} onRefresh={onRefresh} />}
      {visible.length > 0 ? (
        <LiveGrid lives={visible.slice(0, drawn)} wide={wide} />
      ) : loading ? (
        <LiveGridSkeleton wide={wide} />
      ) : (
        !error && <NobodyLive category={category} wide={wide} />
      )}
      {onLoadMore && <LoadMore label={tr('Ver mais lives')} variant="text" onLoadMore={onLoadMore} />}
      {!wide && <BattlesCard />}
      <footer className={styles.footer}>
        <span>{tr('Orvik Live')}</span>
        <span>{tr('Ao vivo, do seu jeito.')}</span>
      </footer>
    </div>
  );
}

function Welcome() {
  const tr = useTr();
  return (
    <header>
      <p className={styles.overline}>{tr('NOVAS CONEXÕES, TODOS OS DIAS')}</p>
      <p className={styles.welcomeTitle}>{tr('Seu lugar é ao vivo.')}</p>
      <p className={styles.welcomeText}>{tr('Entre na conversa. Descubra um talento. Encontre a sua turma.')}</p>
    </header>
  );
}

function NobodyLive({ category, wide }: { category: string; wide: boolean }) {
  const tr = useTr();
  const navigator = useNavigator();
  const everything = category === everyCategory;
  return (
    <DiscoveryEmptyState
      compact={!wide}
      artwork={<EmptyLiveArtwork />}
      title={everything ? tr('Seu próximo encontro começa aqui.') : tr('Novas conexões, no seu ritmo.')}
      text={
        everything
          ? tr('Seja a primeira pessoa a transmitir. As novas lives aparecem aqui automaticamente.')
          : tr('As lives de {0} aparecerão aqui assim que começarem.', [tr(categoriesWithinText[category]!)])
      }
      action={
        <Button variant="contained" startIcon={<Videocam />} onClick={() => void navigator.open('/transmitir')}>
          {tr('Começar uma live')}
        </Button>
      }
    />
  );
}

function EmptyLiveArtwork() {
  return (
    <div className={styles.artwork} data-appearance="dark" aria-hidden>
      <span className={styles.backCard}>
        <AutoAwesome className={styles.backIcon} />
      </span>
      <span className={styles.frontCard}>
        <Videocam className={styles.frontIcon} />
      </span>
    </div>
  );
}

function BattlesCard() {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <button type="button" className={styles.battles} data-appearance="dark" onClick={() => void navigator.open('/pk')}>
      <Bolt className={styles.battlesIcon} />
      <span className={styles.battlesWords}>
        <span className={styles.battlesTitle}>{tr('Batalhas PK')}</span>
        <span className={styles.battlesText}>{tr('Dois talentos. Um encontro.')}</span>
      </span>
      <ArrowForward className={styles.battlesArrow} />
    </button>
  );
}
