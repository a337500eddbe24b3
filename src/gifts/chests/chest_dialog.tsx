import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import Refresh from '@mui/icons-material/RefreshRounded';
import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import { useTr } from '../../i18n/locale.ts';
import { useShownOnPage } from '../../session/outcome_snack_bar.ts';
import { Button } from '../../toolkit/button.tsx';
import { PaintedCanvas } from '../../toolkit/painting.tsx';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { closedChest, openChest } from './chest_artwork.ts';
import styles from './chest_dialog.module.css';
import { type ChestPhase, chestCountdown, chestPhase, chestResultText, type SpecialChest } from './special_chest.ts';
import { type SpecialGiftController, unconfirmedChest } from './special_gift_controller.ts';

interface ChestDialogProps {
  special: SpecialGiftController;
  /** The chest at the time of opening. The dialog keeps showing it when the next chest replaces it. */
  chest: SpecialChest;
  onClose: () => void;
}

/** The countdown of a chest, and its result once the user has opened it. */
export function ChestDialog({ special, chest: opened, onClose }: ChestDialogProps) {
  const tr = useTr();
  const chest = useSelect(
    special,
    (special) => (special.chest?.id === opened.id ? special.chest : opened),
    sameShallow,
  );
  const claim = useSelect(special, (special) => special.claimOf(opened.id));
  const { phase, countdown } = useSelect(special, ({ now }) => momentOf(chest, now), sameShallow);
  const result = claim?.result;
  const failed = claim?.state === 'failed';
  useShownOnPage(special);
  const canOpen = !result && (phase === 'open' || claim !== undefined);
  return (
    <>
      <DialogTitle>{tr('Baú especial')}</DialogTitle>
      <DialogContent className={styles.content}>
        <span className={styles.glow}>
          <PaintedCanvas
            painter={phase === 'open' || result?.outcome === 'won' ? openChest : closedChest}
            width={76}
            height={76}
          />
        </span>
        <p className={styles.message} data-won={result?.outcome === 'won' || undefined} role="status">
          {result ? chestResultText(result) : phaseText(tr, phase, countdown)}
        </p>
        {!result && phase !== 'expired' && <Explanation special={special} left={phase === 'open' && countdown} />}
        {failed && <p className={styles.failure}>{tr(unconfirmedChest)}</p>}
        {!result && !failed && <RefreshButton special={special} />}
      </DialogContent>
      <DialogActions>
        {canOpen ? (
          <>
            <Button onClick={onClose}>{tr('Fechar')}</Button>
            <Button
              variant="contained"
              startIcon={<AutoAwesome />}
              busy={claim?.state === 'asking'}
              onClick={() => void special.claim(chest)}
            >
              {failed ? tr('Tentar novamente') : tr('Abrir grátis')}
            </Button>
          </>
        ) : (
          <Button onClick={onClose}>{tr('Entendi')}</Button>
        )}
      </DialogActions>
    </>
  );
}

function momentOf(chest: SpecialChest, now: number | undefined): { phase: ChestPhase; countdown: string } {
  if (now === undefined) return { phase: 'opening', countdown: '' };
  return { phase: chestPhase(chest, now), countdown: chestCountdown(chest, now) };
}

function Explanation({ special, left }: { special: SpecialGiftController; left: string | false }) {
  const tr = useTr();
  const queued = useSelect(special, (special) => special.queuedCount);
  return (
    <>
      <p className={styles.explanation}>
        {tr('Até 10 pessoas presentes podem ganhar de 1 a 100 diamantes. Participar é grátis.')}
      </p>
      {left && <p className={styles.left}>{tr('Disponível por {0}.', [left])}</p>}
      {queued > 0 && (
        <p className={styles.queued}>{queued === 1 ? tr('1 baú na fila') : tr('{0} baús na fila', [queued])}</p>
      )}
    </>
  );
}

/** Shown after a failed refresh, when the data may be stale. */
function RefreshButton({ special }: { special: SpecialGiftController }) {
  const tr = useTr();
  const failed = useSelect(special, (special) => special.refreshFailed);
  const loading = useSelect(special, (special) => special.loading);
  if (!failed) return null;
  return (
    <Button startIcon={<Refresh />} disabled={loading} onClick={() => void special.refresh()}>
      {tr('Atualizar baú')}
    </Button>
  );
}

type Tr = ReturnType<typeof useTr>;

function phaseText(tr: Tr, phase: ChestPhase, countdown: string): string {
  if (phase === 'expired') return tr('Este baú já encerrou.');
  if (phase === 'open') return tr('O sorteio terminou. Abra grátis para consultar seu resultado.');
  return phase === 'opening' ? tr('Preparando o sorteio…') : tr('O baú abre em {0}.', [countdown]);
}
