import Refresh from '@mui/icons-material/RefreshRounded';
import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import { useEffect, useState } from 'react';
import { localizedInteger } from '../i18n/format.ts';
import { useTr } from '../i18n/locale.ts';
import { AvatarFrame } from '../people/avatar_frame.ts';
import { useApi } from '../scopes.tsx';
import { SessionOnly } from '../session/session_only.tsx';
import { Button } from '../toolkit/button.tsx';
import type { PageNavigator } from '../toolkit/navigator.tsx';
import { Picture } from '../toolkit/picture.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { InfoNotice } from '../widgets/cards_and_notices.tsx';
import { LoadingSpinner } from '../widgets/list_parts.tsx';
import { showOrvikDialog } from '../widgets/modals.tsx';
import { diamondCount, diamondLabel } from '../widgets/money.ts';
import { medalPlaces, RankingGem, RankingMedal } from './medals_and_crowns.tsx';
import styles from './ranking_dialogs.module.css';
import { rankingKindLabel, rankingPeriodLabel } from './ranking_labels.ts';
import { type Prize, type PrizeOffer, RankingPrizes } from './ranking_prizes.ts';
import type { RankingKind, RankingPeriod } from './rankings.ts';

/** Shows the prizes of a ranking in a dialog. */
export async function showRankingPrizes(
  navigator: PageNavigator,
  kind: RankingKind,
  period: RankingPeriod,
): Promise<void> {
  await showOrvikDialog(
    navigator,
    (route) => (
      <SessionOnly>
        <PrizesDialog kind={kind} period={period} onClose={() => route.close()} />
      </SessionOnly>
    ),
    { width: 528 },
  );
}

interface PrizesDialogProps {
  kind: RankingKind;
  period: RankingPeriod;
  onClose: () => void;
}

function PrizesDialog({ kind, period, onClose }: PrizesDialogProps) {
  const tr = useTr();
  const api = useApi();
  const [prizes] = useState(() => new RankingPrizes(api, kind, period));
  const offer = useSelect(prizes, ({ value }) => value);
  const error = useSelect(prizes, ({ error }) => error);
  useEffect(() => {
    void prizes.load();
    return () => prizes.dispose();
  }, [prizes]);
  return (
    <>
      <DialogTitle>{tr('Prêmios')}</DialogTitle>
      {/* Focusable, so that the arrow keys scroll it in every browser. */}
      <DialogContent data-testid="ranking-prizes-dialog" tabIndex={0}>
        <p className={styles.scope} data-testid="ranking-prizes-scope">
          {rankingKindLabel(kind)} · {rankingPeriodLabel(period)}
        </p>
        {offer && <Offer kind={kind} offer={offer} />}
        {error !== undefined && (
          <>
            <InfoNotice error text={error} />
            <Button className={styles.retry} startIcon={<Refresh />} onClick={() => void prizes.load()}>
              {tr('Tentar novamente')}
            </Button>
          </>
        )}
        {!offer && error === undefined && <LoadingSpinner label={tr('Carregando prêmios...')} />}
      </DialogContent>
      <DialogActions>
        <Button onClick={onClose}>{tr('Entendi')}</Button>
      </DialogActions>
    </>
  );
}

function Offer({ kind, offer: { enabled, prizes, minimum } }: { kind: RankingKind; offer: PrizeOffer }) {
  const tr = useTr();
  if (!enabled) return <p>{tr('A premiação está pausada. A classificação continua disponível.')}</p>;
  if (prizes.length === 0) return <p>{tr('Não há prêmios disponíveis para esta categoria e este período.')}</p>;
  const note =
    kind === 'streamers'
      ? 'Para receber diamantes, acumule pelo menos {0} diamantes em presentes recebidos no período.'
      : 'Para receber diamantes, acumule pelo menos {0} diamantes em presentes enviados no período.';
  return (
    <>
      {minimum > 0n && <p className={styles.note}>{tr(note, [diamondLabel(minimum)])}</p>}
      <ol className={styles.prizes}>
        {prizes.map((prize, index) => (
          <li key={index} data-rank={prize.rank} data-testid={`ranking-prize-card-${prize.rank}`}>
            <PrizeCard prize={prize} />
          </li>
        ))}
      </ol>
    </>
  );
}

function PrizeCard({ prize: { rank, diamonds, frameIds } }: { prize: Prize }) {
  const tr = useTr();
  const frames = frameIds.length;
  return (
    <>
      <span className={styles.place}>
        {rank <= medalPlaces && <RankingMedal place={rank} size={34} />}
        {tr('{0}º lugar', [localizedInteger(String(rank))])}
      </span>
      {diamonds > 0n && (
        <span className={styles.diamonds}>
          <RankingGem size={18} />
          {diamondCount(diamonds)}
        </span>
      )}
      {frames > 0 && (
        <span className={styles.frames}>
          {frames === 1
            ? tr('+ moldura · 30 dias')
            : tr('+ {0} molduras · 30 dias', [localizedInteger(String(frames))])}
          <Frames ids={frameIds} />
        </span>
      )}
    </>
  );
}

/** Pictures of the frames to win. Frames without a picture are only counted. */
function Frames({ ids }: { ids: readonly string[] }) {
  const api = useApi();
  return (
    <span className={styles.pictures}>
      {ids.map((id) => (
        <Picture key={id} src={api.mediaUrl(new AvatarFrame({ id }).imageUrl)} loading="lazy" />
      ))}
    </span>
  );
}
