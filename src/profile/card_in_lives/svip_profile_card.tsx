/*
 * Draws the card of a user in a live, or a notice in its place while the controller says that the
 * user isn't eligible. `SvipProfileCard` keeps the card up to date, holds the dialogs and chooses
 * between the two. What is shown lives in the controller: components select the values they need
 * from it and are drawn again after it notifies. Actions go back to the controller, to the dialogs
 * or to the callbacks in `CardExits`.
 */
import Sparkle from '@mui/icons-material/AutoAwesomeRounded';
import Close from '@mui/icons-material/CloseRounded';
import PersonOff from '@mui/icons-material/PersonOutlineRounded';
import { type CSSProperties, useRef } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { Retranslated } from '../../i18n/retranslated.tsx';
import { Button, IconButton } from '../../toolkit/button.tsx';
import { useRoute } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { LongText } from '../../widgets/long_text.tsx';
import { CardActions } from './card_actions.tsx';
import { levelAccent, levelArt } from './card_colors_and_art.ts';
import { type CardDialogs, useCardDialogs } from './card_dialogs.tsx';
import { CardFigures, CardInsignia } from './card_figures.tsx';
import { CardGifts } from './card_gifts.tsx';
import { CardIdentity } from './card_identity.tsx';
import type { LiveProfileCardController } from './live_profile_card_controller.ts';
import styles from './svip_profile_card.module.css';
import { useCardUpkeep } from './use_card_upkeep.ts';

/** The pages that a card can open. Each callback closes the card. */
export interface CardExits {
  onOpenConversation: (conversationId: string) => void;
  onOpenProfile: () => void;
  /** For the user's own card. */
  onEditCard: () => void;
  /** For moderators of the live. */
  onModerate?: () => void;
}

/**
 * The controller belongs to the caller, which also has to dispose it.
 */
interface SvipProfileCardProps extends CardExits {
  controller: LiveProfileCardController;
}

/** The card of an SVIP member in the colours of their level. Always dark. */
export function SvipProfileCard({ controller, ...exits }: SvipProfileCardProps) {
  // Runs in both states, so that a refresh can bring the card back while the notice is shown.
  useCardUpkeep(controller);
  // Created here, so that an open report form stays when the membership expires.
  const dialogs = useCardDialogs(controller);
  // Depends on the time as well as on the data, so it can turn false without a new response. It is
  // noticed when the controller notifies, which `lookAtClock` does at the expiry.
  const eligible = useSelect(controller, ({ eligible }) => eligible);
  const level = useSelect(controller, ({ data }) => data.level);
  return (
    <div className={styles.frame} data-appearance="dark" data-testid="svip-live-profile-card">
      {eligible ? (
        <Content controller={controller} dialogs={dialogs} level={level} exits={exits} />
      ) : (
        <Unavailable controller={controller} onOpenProfile={exits.onOpenProfile} />
      )}
    </div>
  );
}

interface ContentProps {
  controller: LiveProfileCardController;
  dialogs: CardDialogs;
  level: number;
  exits: CardExits;
}

/**
 * Selects only the error and the bio itself. The sections receive the controller whole and take
 * their own values from it.
 */
function Content({ controller, dialogs, level, exits }: ContentProps) {
  const tr = useTr();
  // Shared with the gifts at the end of the card, which need the element that scrolls around them.
  const scroller = useRef<HTMLDivElement>(null);
  // Stands among the content after a failure that leaves the card open, such as a 503 on a
  // refresh. A refresh answered with 401, 403 or 404 empties the data instead, so the text then
  // appears in `Unavailable`.
  const error = useSelect(controller, ({ error }) => error);
  // A bio of nothing but white space, such as " \n ", gets no box.
  const bio = useSelect(controller, ({ data }) => data.bio);
  return (
    <article className={styles.card} style={{ '--accent': levelAccent(level) } as CSSProperties}>
      <header className={styles.bar}>
        <Sparkle className={styles.sparkle} />
        <span className={styles.title}>{tr('Perfil SVIP')}</span>
        <CloseButton />
      </header>
      <div ref={scroller} className={styles.scroll} data-testid="svip-card-scroll">
        <div className={styles.sections}>
          <Art level={level} />
          <CardIdentity controller={controller} dialogs={dialogs} />
          <CardActions controller={controller} dialogs={dialogs} exits={exits} />
          {error !== undefined && (
            <p className={styles.error} role="alert">
              <Retranslated text={error} />
            </p>
          )}
          {bio.trim() !== '' && (
            <div className={`${styles.glass} ${styles.bio}`}>
              <LongText dir="auto" text={bio} lines={8} />
            </div>
          )}
          <CardFigures controller={controller} />
          <CardInsignia controller={controller} />
          <CardGifts controller={controller} scroller={scroller} />
        </div>
      </div>
    </article>
  );
}

/** Scrolls with the content, because the portrait is inside its ring. */
function Art({ level }: { level: number }) {
  // Both widths are passed as custom properties, for the stylesheet to use. `CSSProperties`
  // doesn't know such names, hence the cast.
  const art = { '--narrow-art': `url(${levelArt(level, true)})`, '--wide-art': `url(${levelArt(level, false)})` };
  return <div className={styles.art} style={art as CSSProperties} data-testid="svip-card-art" />;
}

/**
 * Without an error, for instance after the membership has expired, the way on is the ordinary
 * profile. With one, its text replaces the notice and the button asks the back-end again. A
 * refresh that succeeds clears the error, and the card returns if the user is eligible.
 */
function Unavailable(props: { controller: LiveProfileCardController; onOpenProfile: () => void }) {
  const { controller, onOpenProfile } = props;
  const tr = useTr();
  const error = useSelect(controller, ({ error }) => error);
  return (
    <div className={styles.unavailable}>
      <CloseButton />
      <PersonOff className={styles.nobody} />
      <p role="status">
        <Retranslated text={error ?? tr('Este card SVIP não está disponível.')} />
      </p>
      {error === undefined ? (
        <Button variant="contained" onClick={onOpenProfile}>
          {tr('Ver perfil')}
        </Button>
      ) : (
        <Button variant="contained" onClick={() => void controller.refresh()}>
          {tr('Tentar novamente')}
        </Button>
      )}
    </div>
  );
}

function CloseButton() {
  const tr = useTr();
  // The button closes the page it is drawn on, so it works in both states without a callback but
  // has to be inside a route.
  const route = useRoute();
  return (
    <IconButton
      className={styles.close}
      title={tr('Fechar')}
      aria-label={tr('Fechar')}
      data-testid="svip-card-close"
      onClick={() => route.close()}
    >
      <Close />
    </IconButton>
  );
}
