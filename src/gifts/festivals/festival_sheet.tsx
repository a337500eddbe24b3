import Close from '@mui/icons-material/CloseRounded';
import Diamond from '@mui/icons-material/DiamondRounded';
import { useEffect, useId, useState } from 'react';
import { minute } from '../../../contract/durations.ts';
import type { OrvikApi } from '../../data/api.ts';
import { inCapitals } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import { Retranslated } from '../../i18n/retranslated.tsx';
import { FramedAvatar } from '../../people/framed_avatar.tsx';
import type { OrvikUser } from '../../people/orvik_user.ts';
import { useRenderInterval } from '../../toolkit/app_lifecycle.ts';
import { Button, IconButton } from '../../toolkit/button.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { Collapsible } from '../../widgets/collapsible.tsx';
import { diamondLabel } from '../../widgets/money.ts';
import styles from './festival_sheet.module.css';
import { festivalTitle } from './festival_title.ts';
import type { GiftFestival } from './gift_festival.ts';
import type { GiftFestivalController } from './gift_festival_controller.ts';
import { LevelReward } from './level_reward.tsx';
import { LevelStrip } from './level_strip.tsx';

interface FestivalSheetProps {
  festivals: GiftFestivalController;
  id: string;
  api: OrvikApi;
  user: OrvikUser;
  /** Closes the sheet and opens the page where the user can make progress, by kind of festival. */
  onTakePart: Partial<Record<GiftFestival['kind'], () => void>>;
  onClose: () => void;
}

/** A festival: the user's progress, the reward of each level, and the rules. */
export function FestivalSheet({ festivals, id, api, user, onTakePart, onClose }: FestivalSheetProps) {
  const tr = useTr();
  const festival = useSelect(festivals, (festivals) => festivals.event(id));
  useEffect(() => festivals.watch(id), [festivals, id]);
  // Updates the remaining time.
  useRenderInterval(1_000);
  if (!festival) return <NoFestival festivals={festivals} />;
  return (
    <div className={styles.sheet}>
      <IconButton className={styles.close} title={tr('Fechar')} onClick={onClose}>
        <Close />
      </IconButton>
      <Header festival={festival} now={festivals.serverNow} />
      <div className={styles.content}>
        <Progress festival={festival} api={api} user={user} />
        <Levels festivals={festivals} festival={festival} api={api} onTakePart={onTakePart[festival.kind]} />
        <Outcome festivals={festivals} />
        <Rules festival={festival} />
      </div>
    </div>
  );
}

function NoFestival({ festivals }: { festivals: GiftFestivalController }) {
  const tr = useTr();
  const error = useSelect(festivals, (festivals) => festivals.error);
  const loading = useSelect(festivals, (festivals) => festivals.loading);
  return (
    <div className={styles.nothing}>
      <p role="status">
        <Retranslated text={error ?? tr('Nenhum festival disponível agora.')} />
      </p>
      <Button busy={loading} onClick={() => void festivals.load()}>
        {tr('Atualizar')}
      </Button>
    </div>
  );
}

interface HeaderProps {
  festival: GiftFestival;
  now: number | undefined;
}

function Header({ festival, now }: HeaderProps) {
  const tr = useTr();
  const left = now === undefined ? undefined : Math.trunc((festival.endAt - now) / minute);
  const kind = festival.kind === 'recharge' ? tr('FESTIVAL DE DIAMANTES') : tr('FESTIVAL DE PRESENTES');
  const title = festivalTitle(festival.title);
  const isOver = now !== undefined && festival.endAt - now < 1_000;
  return (
    <header
      className={styles.header}
      data-kind={festival.kind}
      style={{ '--festival': festival.color } as React.CSSProperties}
    >
      {/* Festivals are often named after their kind. Don't show it twice. */}
      {inCapitals(kind) !== inCapitals(title) && <p className={styles.kind}>{kind}</p>}
      <h2 className={styles.title} dir="auto">
        {title}
      </h2>
      <p className={styles.left}>
        {left === undefined && tr('Aguardando atualização do servidor.')}
        {isOver && tr('Evento encerrado')}
        {left !== undefined &&
          !isOver &&
          tr('Termina em {0}d {1}h {2}min', [Math.trunc(left / 1440), Math.trunc(left / 60) % 24, left % 60])}
      </p>
    </header>
  );
}

function Progress({ festival, api, user }: { festival: GiftFestival; api: OrvikApi; user: OrvikUser }) {
  const tr = useTr();
  return (
    <div className={styles.user}>
      <FramedAvatar api={api} name={user.displayName} avatarUrl={user.avatarUrl} size={64} />
      <div className={styles.names}>
        <strong dir="auto">{user.displayName}</strong>
        <span>{tr('Nível {0}', [festival.reachedLevel])}</span>
      </div>
      <span className={styles.total} title={tr('Seu progresso no evento')}>
        <Diamond />
        {diamondLabel(festival.progress)}
      </span>
    </div>
  );
}

interface LevelsProps {
  festivals: GiftFestivalController;
  festival: GiftFestival;
  api: OrvikApi;
  onTakePart: (() => void) | undefined;
}

function Levels({ festivals, festival, api, onTakePart }: LevelsProps) {
  const tr = useTr();
  const panel = useId();
  const [chosen, setChosen] = useState(() => firstOfInterest(festival));
  const index = Math.min(chosen, festival.levels.length - 1);
  const level = festival.levels[index]!;
  return (
    <>
      <h3 className={styles.heading}>{tr('Seu progresso no evento')}</h3>
      <LevelStrip levels={festival.levels} selected={index} onSelect={setChosen} controls={panel} />
      <section id={panel} role="tabpanel" aria-label={tr('Nível {0}', [level.level])} className={styles.card}>
        <LevelReward level={level} api={api} />
        <p className={styles.goal}>
          {festival.kind === 'recharge'
            ? tr('Meta: {0} diamantes-base em recargas confirmadas', [diamondLabel(level.target)])
            : tr('Meta: {0} diamantes em presentes enviados', [diamondLabel(level.target)])}
        </p>
        <progress
          className={styles.bar}
          aria-label={tr('Seu progresso no evento')}
          max={Number(level.target)}
          value={Math.min(Number(festival.progress), Number(level.target))}
        />
        <p className={styles.figures}>
          <bdi dir="ltr">
            {diamondLabel(festival.progress)} / {diamondLabel(level.target)}
          </bdi>
        </p>
        <Action festivals={festivals} festival={festival} index={index} onTakePart={onTakePart} />
      </section>
    </>
  );
}

/** The index of the first level with an unclaimed reward, or else of the next level to reach. */
function firstOfInterest({ levels, reachedLevel }: GiftFestival): number {
  const waiting = levels.findIndex(({ claimable, claimed }) => claimable && !claimed);
  return waiting >= 0 ? waiting : Math.min(reachedLevel, levels.length - 1);
}

interface ActionProps extends Omit<LevelsProps, 'api'> {
  index: number;
}

/** The button of a level: claims its reward, or leads to where the user can make progress. */
function Action({ festivals, festival, index, onTakePart }: ActionProps) {
  const tr = useTr();
  const claiming = useSelect(festivals, (festivals) => festivals.isClaiming);
  const { level, claimable, claimed } = festival.levels[index]!;
  const button = (label: string, onClick?: () => void) => (
    <Button variant="contained" fullWidth className={styles.action} disabled={!onClick} onClick={onClick}>
      {label}
    </Button>
  );
  if (claiming) return button(tr('Confirmando…'));
  if (claimed) return button(tr('Resgatado'));
  if (festival.claimBlocked) return button(tr('Resgate indisponível para esta conta'));
  if (!festivals.isActive(festival)) return button(tr('Evento indisponível'));
  if (claimable) return button(tr('Resgatar'), () => void festivals.claim(festival.id, level));
  if (!onTakePart) return null;
  return button(festival.kind === 'recharge' ? tr('Recarregar') : tr('Enviar presente'), onTakePart);
}

function Outcome({ festivals }: { festivals: GiftFestivalController }) {
  const error = useSelect(festivals, (festivals) => festivals.error);
  const notice = useSelect(festivals, (festivals) => festivals.notice);
  return (
    <div role="status" className={styles.outcome}>
      {error && <p className={styles.error}>{error}</p>}
      {notice && <p>{notice}</p>}
    </div>
  );
}

function Rules({ festival }: { festival: GiftFestival }) {
  const tr = useTr();
  return (
    <>
      {festival.simulated && (
        <p className={styles.note}>{tr('Evento de demonstração. As recompensas são simuladas.')}</p>
      )}
      <Collapsible className={styles.rules} title={tr('Regras do evento')}>
        <p>{festival.rules}</p>
        <p>
          {festival.kind === 'recharge'
            ? tr(
                'Contam os diamantes-base de recargas reais confirmadas durante o evento. Bônus, testes e saldo manual não contam. Estornos e contestações são excluídos do progresso.',
              )
            : tr(
                'O progresso considera presentes enviados com diamantes da carteira durante o evento. Presentes do inventário e conversas privadas não contam.',
              )}
        </p>
      </Collapsible>
      <p className={styles.platform}>
        {tr('Este evento é organizado pela plataforma. Apple e Google não patrocinam nem administram esta promoção.')}
      </p>
    </>
  );
}
