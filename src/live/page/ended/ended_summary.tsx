/*
 * Draws what remains on screen after a live has ended or has refused its viewer. Whether the user
 * hosts, and whether there is a refusal, decide the title, the badge and the lower half: figures
 * for the host, other lives and a way out for viewers. The data is read from the page's
 * controller, so its room and facts must still be there after the end.
 */
import Sparkle from '@mui/icons-material/AutoAwesomeRounded';
import Close from '@mui/icons-material/CloseRounded';
import Diamond from '@mui/icons-material/DiamondRounded';
import DoNotDisturb from '@mui/icons-material/DoNotDisturbOnRounded';
import Flag from '@mui/icons-material/FlagRounded';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useTr } from '../../../i18n/locale.ts';
import { Retranslated } from '../../../i18n/retranslated.tsx';
import { Button } from '../../../toolkit/button.tsx';
import { sameShallow, useSelect } from '../../../toolkit/use_select.ts';
import { OrvikCoinMark } from '../../../widgets/coin_mark.tsx';
import type { LiveController } from '../../room/live_controller.ts';
import { GlassButton } from '../../shared/glass_button.tsx';
import type { RoomPage } from '../../shared/room_page_types.ts';
import { StatLine } from '../pieces/stat_line.tsx';
import { endedFigures } from './ended_figures.ts';
import styles from './ended_summary.module.css';
import { OtherLives } from './other_lives.tsx';

/** Replaces the page of a live that has ended, or that this viewer can't enter. */
export function EndedSummary({ page }: { page: RoomPage }) {
  const tr = useTr();
  const isHosting = useSelect(page.controller, (controller) => controller.isHosting);
  // A status message counts as a refusal in the phase 'failed' alone. In other phases, or without
  // a message, the page looks like that of a live that ended normally.
  const refusal = useSelect(page.controller, ({ phase, statusMessage }) =>
    phase === 'failed' ? statusMessage : undefined,
  );
  // While the page is leaving, the close button has no handler, so a second tap doesn't call
  // `leave` again.
  const leaving = useSelect(page, (page) => page.leaving);
  const viewerTitle = refusal === undefined ? tr('Live encerrada') : tr('Você não está mais nesta live');
  return (
    <div className={styles.page} data-appearance="dark">
      <main className={styles.content}>
        <span className={styles.badge}>
          {refusal === undefined ? <Sparkle className={styles.sparkle} /> : <DoNotDisturb className={styles.sparkle} />}
        </span>
        <Title>{isHosting ? tr('Um encontro\npara guardar.') : viewerTitle}</Title>
        {refusal !== undefined && (
          <p className={styles.reason}>
            <Retranslated text={refusal} />
          </p>
        )}
        <UnsentReport page={page} />
        {isHosting ? <HostSummary controller={page.controller} /> : <WayOn page={page} />}
      </main>
      <div className={styles.close}>
        <GlassButton
          icon={Close}
          label={tr('Fechar live encerrada')}
          onPress={leaving ? undefined : () => page.leave()}
        />
      </div>
    </div>
  );
}

/** Takes the focus, because the focused element is gone with the live. Screen readers then read it out. */
function Title({ children }: { children: ReactNode }) {
  const title = useRef<HTMLHeadingElement>(null);
  // The empty dependency list makes this run on mount, so a later change of the title doesn't pull
  // the focus back. The heading can take the focus because of `tabIndex={-1}`, which also keeps it
  // out of the tab order.
  useEffect(() => title.current?.focus({ preventScroll: true }), []);
  return (
    <h1 ref={title} className={styles.title} tabIndex={-1}>
      {children}
    </h1>
  );
}

/** Offers to continue a report that the end of the live has interrupted. */
function UnsentReport({ page }: { page: RoomPage }) {
  const tr = useTr();
  // `unsentReport` returns a function, or nothing if there is no report to continue. The arrow
  // around it is needed here and in `setGoOn`: React calls a function that it is given and stores
  // the result, so a bare `goOn` would be run instead of kept.
  const [goOn, setGoOn] = useState(() => page.actions.unsentReport());
  if (!goOn) return null;
  const open = async () => {
    // The report may be interrupted once more. Asking again afterwards either keeps the button
    // with a fresh function or removes it.
    await goOn();
    setGoOn(() => page.actions.unsentReport());
  };
  return (
    <Button className={styles.unsent} variant="outlined" startIcon={<Flag />} onClick={() => void open()}>
      {tr('Continuar a denúncia')}
    </Button>
  );
}

function HostSummary({ controller }: { controller: LiveController }) {
  const tr = useTr();
  const reason = useSelect(controller, (controller) => endingText(controller));
  // `endedFigures` builds a new object on each call. The shallow comparison looks at its fields,
  // so updates of the controller that leave the figures alone don't count as a change.
  const figures = useSelect(
    controller,
    ({ room, facts }) => endedFigures({ room, summary: facts.summary }),
    sameShallow,
  );
  // Chooses label and icon together, so that they match the unit in which `figures.earned` was
  // formatted.
  const { inDiamonds } = figures;
  return (
    <>
      <p className={styles.reason}>{tr(reason)}</p>
      <div className={styles.card}>
        <StatLine label={tr('Tempo ao vivo')} value={figures.duration} />
        <StatLine label={tr('Pessoas alcançadas')} value={figures.uniqueViewers} />
        <StatLine label={tr('Pico de espectadores')} value={figures.peakViewers} />
        <StatLine label={tr('Presentes recebidos')} value={figures.giftCount} />
        <hr className={styles.divider} />
        <div className={styles.earned}>
          <StatLine
            label={inDiamonds ? tr('Ganhos dos presentes') : tr('OrvikCoin ganhos')}
            value={
              <span className={styles.earnedAmount}>
                {inDiamonds ? <Diamond className={styles.diamond} /> : <OrvikCoinMark size={24} />}
                {figures.earned}
              </span>
            }
          />
        </div>
        <StatLine label={tr('Diamantes recebidos')} value={figures.receivedDiamonds} />
      </div>
    </>
  );
}

/**
 * Returns the Portuguese source text, which the caller passes to `tr`. The time limit of a demo
 * wins if inactivity is recorded too, and any other ending gets the thanks.
 */
function endingText({ room, facts }: LiveController): string {
  if (room?.endReason === 'demo_time_limit') {
    return 'A demonstração foi encerrada ao atingir o limite de transmissão.';
  }
  if (facts.safety.endedReason === 'inactivity') return 'A transmissão foi encerrada por inatividade.';
  return 'Obrigado por compartilhar seu momento.';
}

/** For viewers: other lives, and the button to leave. */
function WayOn({ page }: { page: RoomPage }) {
  // If the controller has no room, `except` is undefined and the list of other lives is not
  // filtered by id.
  const tr = useTr();
  return (
    <>
      <OtherLives api={page.controller.api} except={page.controller.room?.id} />
      <Button variant="outlined" onClick={() => page.leave()}>
        {tr('Voltar para descobrir')}
      </Button>
    </>
  );
}
