/*
 * Shows one event, which is loaded when the sheet mounts and closed when it unmounts, so that the
 * controller goes back to polling the list. `PkStarsSheet` subscribes to the controller and hands
 * the event to `Contest`, which draws the rounds and their matches. New points and phases arrive
 * with the polls, whereas countdowns redraw themselves every second against the server's clock.
 */
import EmojiEvents from '@mui/icons-material/EmojiEventsRounded';
import { type CSSProperties, useEffect } from 'react';
import { dayAndTime } from '../../../i18n/format.ts';
import { type Translate, useTr } from '../../../i18n/locale.ts';
import { Retranslated } from '../../../i18n/retranslated.tsx';
import { useRenderInterval } from '../../../toolkit/app_lifecycle.ts';
import { Button } from '../../../toolkit/button.tsx';
import type { StackRoute } from '../../../toolkit/navigator.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import { Collapsible } from '../../../widgets/collapsible.tsx';
import { LoadingSpinner } from '../../../widgets/list_parts.tsx';
import { readableAccent } from '../../../widgets/readable_accent.ts';
import { SideSheet } from '../../shared/side_sheet.tsx';
import type { PkStarEvent, PkStarRound } from './pk_star_event.ts';
import { StarMatch } from './pk_star_match.tsx';
import type { PkStarsController } from './pk_stars_controller.ts';
import styles from './pk_stars_sheet.module.css';

const gold = readableAccent('#ffdb93');

interface PkStarsSheetProps {
  controller: PkStarsController;
  eventId: string;
  route: StackRoute;
}

/** One event: its schedule, the pairs of each round and their points. */
export function PkStarsSheet({ controller, eventId, route }: PkStarsSheetProps) {
  const tr = useTr();
  // Until the response for `eventId` arrives, the controller may still hold another event.
  // Comparing the ids keeps that one out of this sheet.
  const event = useSelect(controller, ({ detail }) => (detail?.id === eventId ? detail : undefined));
  // Shown independently of the event, so a failed poll adds the message and leaves the rounds on
  // screen.
  const error = useSelect(controller, (controller) => controller.error);
  // Matters only while there is no event, so later polls cannot put a spinner beside the content.
  const loading = useSelect(controller, (controller) => controller.loading);
  // When the event changes, the cleanup runs before the new load. `closeDetail` clears the id and
  // queues a reload in a microtask; `load` has set the new id by the time that runs, so the reload
  // asks for the new event and not for the list.
  useEffect(() => {
    void controller.load({ id: eventId });
    return () => controller.closeDetail();
  }, [controller, eventId]);
  return (
    <div className={styles.place} style={{ '--gold': gold } as CSSProperties}>
      <SideSheet route={route} title={tr('Estrelas de PK')}>
        <div className={styles.introduction} data-appearance="dark">
          <EmojiEvents className={styles.trophy} />
          <strong>{tr('Cada vitória é uma estrela')}</strong>
          <span>{tr('Confrontos de pontuação de 3 horas')}</span>
        </div>
        <p className={styles.text}>
          {tr(
            'Vitória em PK de 3, 5 ou 10 minutos: +10 pontos. Derrota e empate: 0. Cada participante disputa seus próprios PKs.',
          )}
        </p>
        <p className={styles.text}>
          {tr(
            'Seleção automática entre streamers de agência com histórico de lives, presentes e PK. Não é necessário estar na mesma live do seu adversário.',
          )}
        </p>
        {error && (
          <div role="status" className={styles.error}>
            <Retranslated text={error} />
            <Button onClick={() => void controller.load({ id: eventId })}>{tr('Tentar novamente')}</Button>
          </div>
        )}
        {!event && loading && <LoadingSpinner />}
        {event && <Contest controller={controller} event={event} />}
      </SideSheet>
    </div>
  );
}

/**
 * Draws the event once it is loaded. Rounds are keyed by their start, so that they keep their
 * components when a poll adds one before them; the index stands in where the start is unknown.
 */
function Contest({ controller, event }: { controller: PkStarsController; event: PkStarEvent }) {
  const tr = useTr();
  const { phase, rounds } = event;
  return (
    <>
      <div className={styles.period}>
        <p>
          {tr('Período do evento')}: <Span startAt={event.startAt} endAt={event.endAt} />
        </p>
        <small>{tr('Horário do seu dispositivo')}</small>
        {phase === 'paused' && <strong>{tr('Evento pausado')}</strong>}
        {phase === 'ended' && <strong>{tr('Evento encerrado')}</strong>}
      </div>
      {rounds.length === 0 && (
        <p className={styles.nothing}>
          {tr('Os confrontos serão selecionados automaticamente. As primeiras 3 horas são de preparação.')}
        </p>
      )}
      {rounds.map((round, index) => (
        <Round key={round.startAt ?? index} controller={controller} round={round} />
      ))}
      <Collapsible className={styles.rules} title={tr('Regras do evento')}>
        <p>{event.rules}</p>
      </Collapsible>
      <p className={styles.platform}>
        {tr('Este evento é organizado pela plataforma. Apple e Google não patrocinam nem administram esta promoção.')}
      </p>
    </>
  );
}

/**
 * The phase selects the countdown: a scheduled round counts to its start, an active one to its
 * end, and others have none. Phases come from the server, so a countdown that has run out stays at
 * zero until a poll brings the next phase.
 */
function Round({ controller, round }: { controller: PkStarsController; round: PkStarRound }) {
  const tr = useTr();
  const { phase, matches } = round;
  return (
    <section className={styles.round} data-phase={phase}>
      <header>
        <h3>{phaseLabel(phase, tr)}</h3>
        <span className={styles.span}>
          <Span startAt={round.startAt} endAt={round.endAt} />
        </span>
        {phase === 'scheduled' && <Countdown controller={controller} label={tr('Começa em')} target={round.startAt} />}
        {phase === 'active' && <Countdown controller={controller} label={tr('Tempo restante')} target={round.endAt} />}
      </header>
      {matches.length === 0 && (
        <p className={styles.nothing}>{tr('Não houve participantes elegíveis suficientes nesta rodada.')}</p>
      )}
      {matches.map((match) => (
        <StarMatch key={match.id} api={controller.api} match={match} />
      ))}
    </section>
  );
}

/**
 * The default also covers a round whose phase was missing from the response.
 */
function phaseLabel(phase: string, tr: Translate): string {
  switch (phase) {
    case 'scheduled':
      return tr('Começando em breve');
    case 'active':
      return tr('Em andamento');
    case 'settling':
      return tr('Apurando resultado');
    case 'finished':
      return tr('Finalizado');
    case 'cancelled':
      return tr('Rodada cancelada');
    default:
      return tr('Evento pausado');
  }
}

interface CountdownProps {
  controller: PkStarsController;
  label: string;
  /**
   * Undefined if the round came without a readable time; a dash is shown then.
   */
  target: number | undefined;
}

function Countdown({ controller, label, target }: CountdownProps) {
  // Renders this component alone every second. The remaining time is computed anew from the
  // controller's clock each time and not counted down in state, so late or skipped renders cause
  // no drift.
  useRenderInterval(1_000);
  return (
    <span role="timer" className={styles.countdown}>
      {`${label}: ${target === undefined ? '—' : timeUntil(target, controller.now)}`}
    </span>
  );
}

/**
 * Limits the width of the text: the longest countdown reads 27777:46:39.
 */
const maxCountdownSeconds = 99_999_999;

/** Formatted as hours, minutes and seconds, such as 03:07:09. Zero while the server's time is unknown. */
function timeUntil(target: number, now = target): string {
  // Parts of a second are cut off, and a target that has passed gives zero instead of negative
  // parts.
  const seconds = Math.min(Math.max(Math.trunc((target - now) / 1000), 0), maxCountdownSeconds);
  // The quotients keep their fractions until `twoDigits` cuts them. For example, 11,229 seconds
  // give about 3.12, 7.15 and 9, which become 03:07:09.
  return [seconds / 3600, (seconds / 60) % 60, seconds % 60].map(twoDigits).join(':');
}

function Span({ startAt, endAt }: Pick<PkStarRound, 'startAt' | 'endAt'>) {
  // Called without using its result, so that the dates are formatted again when the language
  // changes: `stamp` takes no `tr` that would show this dependency.
  useTr();
  return (
    <>
      <span className={styles.stamp}>{stamp(startAt)}</span> — <span className={styles.stamp}>{stamp(endAt)}</span>
    </>
  );
}

/**
 * Only rounds can lack a time, since an event without its start or end is rejected when it is
 * read.
 */
function stamp(instant: number | undefined): string {
  return instant === undefined ? '—' : dayAndTime(new Date(instant));
}

/**
 * Cuts the fraction before padding, or the decimals would end up in the text. Hours above 99 keep
 * all their digits.
 */
function twoDigits(number: number): string {
  return String(Math.trunc(number)).padStart(2, '0');
}
