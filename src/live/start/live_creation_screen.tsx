/*
 * Renders the page on which the user picks a kind of live, as a list of buttons built from
 * constant descriptions. The descriptions hold source texts, which go through `tr` during
 * rendering, because a module constant is evaluated once and would keep the language of that
 * moment. A tap only navigates: no camera, microphone or live controller is touched before the
 * chosen page opens.
 */
import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import Mic from '@mui/icons-material/MicRounded';
import SportsEsports from '@mui/icons-material/SportsEsportsRounded';
import Videocam from '@mui/icons-material/VideocamRounded';
import { useTr } from '../../i18n/locale.ts';
import { useNavigator, useRoute } from '../../toolkit/navigator.tsx';
import { BarPage } from '../../widgets/bar_page.tsx';
import { IconTile } from '../../widgets/cards_and_notices.tsx';
import styles from './live_creation_screen.module.css';

const camera = {
  icon: Videocam,
  title: 'Câmera',
  body: 'Compartilhe seu momento ao vivo.',
  route: '/transmitir/camera',
};
const audioRoom = {
  icon: Mic,
  title: 'Sala de áudio',
  body: 'Converse com até quatro pessoas no microfone.',
  route: '/transmitir/audio',
};
const game = {
  icon: SportsEsports,
  title: 'Live de jogos',
  body: 'Compartilhe o jogo ou a tela do celular.',
  route: '/transmitir/jogo',
};
/**
 * The order here is the order on the page. Each `route` must be unique, because it is also the
 * React key and part of the test id, as in `create-/transmitir/camera`.
 */
const kinds = [camera, audioRoom, game];

/** Lets the user choose the kind of live to start. */
export function LiveCreationScreen() {
  const tr = useTr();
  const navigator = useNavigator();
  // Passed to `replace`, to say which page the chosen one takes the place of.
  const page = useRoute();
  return (
    <BarPage title={tr('Iniciar uma live')}>
      <div className={styles.content}>
        <h2 className={styles.question}>{tr('Como você quer entrar ao vivo?')}</h2>
        {kinds.map(({ icon, title, body, route }) => (
          // Replaces this page, so that Back from the next one skips it.
          <button
            key={route}
            type="button"
            className={styles.kind}
            data-testid={`create-${route}`}
            onClick={() => void navigator.replace(route, undefined, page)}
          >
            <IconTile icon={icon} size={52} radius={17} iconSize={24} />
            <span className={styles.text}>
              <span className={styles.title}>{tr(title)}</span>
              <span className={styles.body}>{tr(body)}</span>
            </span>
            <ChevronRight className={styles.chevron} />
          </button>
        ))}
      </div>
    </BarPage>
  );
}
