import Close from '@mui/icons-material/CloseRounded';
import { DialogContent, DialogTitle } from '@mui/material';
import { useEffect, useEffectEvent, useRef } from 'react';
import { useTr } from '../i18n/locale.ts';
import { SessionOnly } from '../session/session_only.tsx';
import { Button, IconButton } from '../toolkit/button.tsx';
import { type StackRoute, useNavigator } from '../toolkit/navigator.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { showOrvikDialog } from '../widgets/modals.tsx';
import type { MembershipController } from './membership_controller.ts';
import { formatSvipWebDate } from './plans/plan_names.ts';
import type { LegacyTransition, SvipState } from './svip_state.ts';
import styles from './transition_notice.module.css';

/**
 * Informs members that levels are now obtained in another way. The dialog opens by itself once per visit of the page;
 * the returned function opens it again.
 */
export function useLegacyNotice(controller: MembershipController): () => void {
  const navigator = useNavigator();
  const open = useRef<StackRoute>(undefined);
  const wasShown = useRef(false);
  const hasNotice = useSelect(controller, ({ svip }) => svip?.legacyTransition !== undefined);
  const show = () => {
    if (open.current) return;
    wasShown.current = true;
    const render = (route: StackRoute) => {
      open.current = route;
      return (
        <SessionOnly>
          <LegacyNotice controller={controller} onClose={() => route.close()} />
        </SessionOnly>
      );
    };
    void showOrvikDialog(navigator, render, { width: 560 }).finally(() => {
      open.current = undefined;
    });
  };
  const showOnce = useEffectEvent(() => {
    if (!wasShown.current) show();
  });
  useEffect(() => {
    if (hasNotice) showOnce();
  }, [hasNotice]);
  useEffect(() => () => open.current?.close(), []);
  return show;
}

function LegacyNotice({ controller, onClose }: { controller: MembershipController; onClose: () => void }) {
  const tr = useTr();
  const transition = useSelect(controller, ({ svip }) => svip?.legacyTransition);
  const isOver = !transition;
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (isOver) close();
  }, [isOver]);
  if (isOver) return null;
  return (
    <>
      <div className={styles.top}>
        <div className={styles.heading}>
          <DialogTitle>{tr('Mudança no SVIP')}</DialogTitle>
          <IconButton aria-label={tr('Fechar')} title={tr('Fechar')} onClick={onClose}>
            <Close />
          </IconButton>
        </div>
      </div>
      <DialogContent>
        <SvipTransitionDetails transition={transition} />
      </DialogContent>
    </>
  );
}

/** What the change means for existing members. */
function SvipTransitionDetails({ transition }: { transition: LegacyTransition }) {
  const tr = useTr();
  const { notice, effectiveAt, legacyUntil, canAcquire } = transition;
  return (
    <div className={styles.details}>
      {notice && <p>{notice}</p>}
      {effectiveAt !== undefined && <p>{tr('Data da mudança: {0}.', [formatSvipWebDate(effectiveAt)])}</p>}
      <p className={styles.kept}>{tr('Seu SVIP atual permanece até {0}.', [formatSvipWebDate(legacyUntil)])}</p>
      {!canAcquire && <p className={styles.closed}>{tr('A modalidade anterior não aceita novas aquisições.')}</p>}
    </div>
  );
}

/** The banner at the top of the page before and after such a change. */
export function SvipTransitionNotice({ svip, onRead }: { svip: SvipState; onRead: () => void }) {
  const tr = useTr();
  const { legacyTransition: legacy, pendingTransition: coming } = svip;
  if (!legacy && !coming) return null;
  return (
    <section className={styles.banner}>
      <h2>{tr('Mudança no SVIP')}</h2>
      {legacy ? (
        <>
          <p>{tr('Seu SVIP atual permanece até {0}.', [formatSvipWebDate(legacy.legacyUntil)])}</p>
          <Button onClick={onRead}>{tr('Ler aviso da mudança')}</Button>
        </>
      ) : (
        <>
          <p>{tr('Data da mudança: {0}.', [formatSvipWebDate(coming!.effectiveAt)])}</p>
          {coming!.notice && <p>{coming!.notice}</p>}
        </>
      )}
    </section>
  );
}
