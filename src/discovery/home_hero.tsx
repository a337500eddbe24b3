import Add from '@mui/icons-material/AddRounded';
import ArrowForward from '@mui/icons-material/ArrowForwardRounded';
import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import PlayArrow from '@mui/icons-material/PlayArrowRounded';
import Videocam from '@mui/icons-material/VideocamRounded';
import { useTr } from '../i18n/locale.ts';
import { Button } from '../toolkit/button.tsx';
import { useNavigator } from '../toolkit/navigator.tsx';
import { Picture } from '../toolkit/picture.tsx';
import { LiveCatalogImage, ShowcaseLabel } from './cover_image.tsx';
import { BattleArtwork } from './heading_and_empty_state.tsx';
import styles from './home_hero.module.css';
import type { LiveCatalogEntry } from './live_catalog_entry.ts';
import { LiveHighlightBadge } from './live_highlight_badge.tsx';
import { openCatalogLive } from './open_catalog_live.ts';

/** Shows the first live, or an invitation to start one when there is none. */
export function HomeHero({ entry }: { entry: LiveCatalogEntry | undefined }) {
  return (
    <section className={styles.hero} data-appearance="dark">
      {entry ? <FeaturedLive entry={entry} /> : <Invitation />}
    </section>
  );
}

function FeaturedLive({ entry }: { entry: LiveCatalogEntry }) {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <>
      <span className={styles.picture} key={entry.id} data-screen={entry.isScreen || undefined}>
        <LiveCatalogImage entry={entry} important labelled={false} />
      </span>
      <span className={styles.shade} />
      <span className={styles.badges}>
        {entry.highlight?.isActive() && <LiveHighlightBadge />}
        {entry.showcase && <ShowcaseLabel />}
      </span>
      <div className={styles.text}>
        <p className={styles.kicker}>{tr('AO VIVO · UM NOVO ENCONTRO')}</p>
        <h1 className={styles.headline} dir="auto">
          {entry.title}
        </h1>
        <p className={styles.subtitle}>{tr('Sem roteiro. Sem pressa.\nCom {0}, ao seu ritmo.', [entry.displayName])}</p>
        {/* The touch area of this button covers the whole hero. */}
        <Button
          variant="contained"
          className={`${styles.action} ${styles.everywhere}`}
          startIcon={<PlayArrow />}
          onClick={() => openCatalogLive(navigator, entry)}
        >
          {tr('Entrar na live')}
        </Button>
      </div>
      <span className={styles.host}>
        <bdi className={styles.hostName}>{entry.displayName}</bdi>
        <span className={styles.hostText}>{tr('Uma boa companhia')}</span>
      </span>
    </>
  );
}

function Invitation() {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <>
      <HeroArtwork />
      <span className={styles.shade} />
      <div className={styles.text}>
        <p className={styles.kicker}>{tr('CONVERSAS QUE APROXIMAM')}</p>
        <h1 className={styles.headline}>{tr('Uma boa conversa\nmuda a sua noite.')}</h1>
        <p className={styles.subtitle}>{tr('Sem roteiro. Sem pressa.\nSeu espaço para se conectar.')}</p>
        <Button
          variant="contained"
          className={styles.action}
          startIcon={<Videocam />}
          onClick={() => void navigator.open('/transmitir')}
        >
          {tr('Criar minha live')}
        </Button>
      </div>
    </>
  );
}

function HeroArtwork() {
  return (
    <span className={styles.artwork} aria-hidden>
      <span className={styles.glow} />
      <span className={`${styles.outline} ${styles.outlineFlat}`} />
      <span className={`${styles.outline} ${styles.outlineSteep}`} />
      <Picture className={styles.mark} src="/assets/orvik/orvik-icon.png" width={183} height={183} />
      <AutoAwesome className={styles.sparkle} />
      <Add className={styles.plus} />
    </span>
  );
}

export function BattleFeature() {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <section className={styles.battles} data-appearance="dark">
      <p className={styles.battlesKicker}>{tr('DOIS TALENTOS. UM ENCONTRO.')}</p>
      <h2 className={styles.battlesTitle}>{tr('Quem conquista a sala?')}</h2>
      <div className={styles.battlesArtwork}>
        <BattleArtwork />
      </div>
      <p className={styles.battlesText}>{tr('Encontre duelos na área de batalhas')}</p>
      <button type="button" className={styles.battlesLink} onClick={() => void navigator.open('/pk')}>
        {tr('Explore as batalhas PK')}
        <ArrowForward className={styles.battlesArrow} />
      </button>
    </section>
  );
}
