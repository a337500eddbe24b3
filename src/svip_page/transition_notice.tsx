import Close from '@mui/icons-material/CloseRounded';
import { DialogContent, DialogTitle } from '@mui/material';
import { useEffect, useEffectEvent, useRef } from 'react';
import { type JsonMap, jsonMap, jsonText } from '../data/json.ts';
import { useTr } from '../i18n/locale.ts';
import { SessionOnly } from '../session/session_only.tsx';
import { Button, IconButton } from '../toolkit/button.tsx';
import { type StackRoute, useNavigator } from '../toolkit/navigator.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { showOrvikDialog } from '../widgets/modals.tsx';
import type { MembershipController } from './membership_controller.ts';
import { formatSvipWebDate } from './plans/plan_names.ts';
import { svipLegacyTransition, svipPendingTransition } from './svip_acquisition.ts';
import styles from './transition_notice.module.css';

/**
 * Informs members that levels are now obtained in another way. The dialog opens by itself once per visit of the page;
 * the returned function opens it again.
 */
export function useLegacyNotice(controller: MembershipController): () => void {
  const navigator = useNavigator();
  const open = useRef<StackRoute>(undefined);
  const wasShown = useRef(false);
  const hasNotice = useSelect(controller, ({ svip }) => svip !== undefined && svipLegacyTransition(svip) !== undefined);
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
  const svip = useSelect(controller, ({ svip }) => svip);
  const isOver = !svip || !svipLegacyTransition(svip);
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
        <SvipTransitionDetails svip={svip} />
      </DialogContent>
    </>
  );
}

/** What the change means for existing members. */
export function SvipTransitionDetails({ svip }: { svip: JsonMap }) {
  const tr = useTr();
  const transition = svipLegacyTransition(svip);
  if (!transition) return null;
  const notice = jsonText(transition.notice)?.trim();
  const { legacyUntil, canAcquire } = jsonMap(svip.acquisition);
  const { effectiveAt } = transition;
  return (
    <div className={styles.details}>
      {notice && <p>{notice}</p>}
      {effectiveAt !== undefined && effectiveAt !== null && (
        <p>{tr('Data da mudança: {0}.', [formatSvipWebDate(effectiveAt)])}</p>
      )}
      <p className={styles.kept}>{tr('Seu SVIP atual permanece até {0}.', [formatSvipWebDate(legacyUntil)])}</p>
      {canAcquire !== true && (
        <p className={styles.closed}>{tr('A modalidade anterior não aceita novas aquisições.')}</p>
      )}
    </div>
  );
}

/** The banner at the top of the page before and after such a change. */
export function SvipTransitionNotice({ svip, onRead }: { svip: JsonMap; onRead: () => void }) {
  const tr = useTr();
  const isLegacy = svipLegacyTransition(svip) !== undefined;
  const coming = svipPendingTransition(svip);
  if (!isLegacy && !coming) return null;
  const notice = jsonText(coming?.notice)?.trim();
  return (
    <section className={styles.banner}>
      <h2>{tr('Mudança no SVIP')}</h2>
      {isLegacy ? (
        <>
          <p>{tr('Seu SVIP atual permanece até {0}.', [formatSvipWebDate(jsonMap(svip.acquisition).legacyUntil)])}</p>
          <Button onClick={onRead}>{tr('Ler aviso da mudança')}</Button>
        </>
      ) : (
        <>
          <p>{tr('Data da mudança: {0}.', [formatSvipWebDate(coming!.effectiveAt)])}</p>
          {notice && <p>{notice}</p>}
        </>
      )}
    </section>
  );
}
