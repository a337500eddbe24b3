import Diamond from '@mui/icons-material/DiamondRounded';
import { type CSSProperties, useEffect, useState } from 'react';
import { useTr } from '../i18n/locale.ts';
import { useSession } from '../scopes.tsx';
import { isShownOnPage, useShownOnPage } from '../session/outcome_snack_bar.ts';
import { levelLook } from '../svip/level_looks.ts';
import { Button } from '../toolkit/button.tsx';
import { useKeptState } from '../toolkit/kept_state.ts';
import { useNavigator } from '../toolkit/navigator.tsx';
import { usePolling } from '../toolkit/on_screen.ts';
import { useSelect } from '../toolkit/use_select.ts';
import { BarPage } from '../widgets/bar_page.tsx';
import { InfoNotice } from '../widgets/cards_and_notices.tsx';
import { Collapsible } from '../widgets/collapsible.tsx';
import { LoadingSpinner } from '../widgets/list_parts.tsx';
import { readableAccent } from '../widgets/readable_accent.ts';
import { RefreshButton } from '../widgets/refresh_button.tsx';
import { SvipWebChatPreview } from './chat_preview.tsx';
import { LevelCard } from './level_card.tsx';
import { LevelChoice } from './level_choice.tsx';
import { AppearanceSettings, RankingPrivacy } from './looks_and_privacy.tsx';
import { MemberHeader } from './member_header.tsx';
import { MembershipController, pollInterval } from './membership_controller.ts';
import { confirmPlan } from './plans/confirm_plan.tsx';
import { SvipPlanArea } from './plans/plan_list.tsx';
import type { SvipPlanOffer } from './plans/plan_offer.ts';
import { SvipPlanAttempt } from './plans/svip_plan_attempt.tsx';
import { hasPrivilege } from './privilege_list.tsx';
import styles from './svip_screen.module.css';
import type { SvipState } from './svip_state.ts';
import { SvipTransitionNotice, useLegacyNotice } from './transition_notice.tsx';

/** The user's membership, a preview of all ten levels, and how to reach them. */
export function SvipScreen() {
  const owner = useSelect(useSession(), (session) => session.owner);
  return owner === undefined ? null : <MembershipPage key={owner} />;
}

function MembershipPage() {
  const tr = useTr();
  const session = useSession();
  const [controller] = useState(() => new MembershipController(session));
  const [level, setLevel] = useKeptState('level', 1);
  const svip = useSelect(controller, ({ svip }) => svip);
  const error = useSelect(controller, ({ error }) => error);
  const saving = useSelect(controller, ({ saving }) => saving);
  usePolling(() => void controller.load({ quiet: true }), pollInterval);
  useEffect(() => {
    void controller.purchase?.initialize();
    return () => controller.dispose();
  }, [controller]);
  useShownOnPage(controller);
  const { color } = levelLook(level);
  const showNotice = useLegacyNotice(controller);
  const actions = <RefreshButton label={tr('Atualizar')} busy={saving} onRefresh={() => void controller.load()} />;
  return (
    <BarPage title="SVIP" actions={actions}>
      <div
        className={styles.page}
        style={{ '--level': color, '--level-accent': readableAccent(color) } as CSSProperties}
      >
        {svip && <SvipTransitionNotice svip={svip} onRead={showNotice} />}
        {error !== undefined && (
          <p className={svip ? styles.error : styles.failure} role="alert">
            {error}
          </p>
        )}
        {svip ? (
          <Membership controller={controller} svip={svip} level={level} onExplore={setLevel} />
        ) : error !== undefined ? (
          <Button variant="contained" className={styles.again} onClick={() => void controller.load()}>
            {tr('Tentar novamente')}
          </Button>
        ) : (
          <LoadingSpinner />
        )}
      </div>
    </BarPage>
  );
}

interface MembershipProps {
  controller: MembershipController;
  svip: SvipState;
  /** The previewed level. */
  level: number;
  onExplore: (level: number) => void;
}

function Membership({ controller, svip, level, onExplore }: MembershipProps) {
  const tr = useTr();
  const navigator = useNavigator();
  const session = useSession();
  const name = useSelect(session, ({ user }) => user?.displayName ?? '');
  const isTaken = useSelect(controller, ({ saving, buying }) => saving || buying);
  const pendingOffer = useSelect(controller, ({ pendingOffer }) => pendingOffer);
  const { purchase, isDemo } = controller;
  const buy = (offer: SvipPlanOffer) =>
    void controller.buyPlan(offer, async (balance) => {
      // If the user has left the page meanwhile, the question isn't asked over another one.
      return isShownOnPage(controller) && confirmPlan(navigator, session, { controller, offer, balance });
    });
  return (
    <>
      {isDemo ? (
        <InfoNotice
          text={tr('Explore os 10 níveis SVIP. Nesta demonstração, compras e mudanças de aparência estão desativadas.')}
        />
      ) : (
        (!svip.enabled || !svip.mode) && <InfoNotice text={tr('O SVIP ainda não está disponível.')} />
      )}
      <MemberHeader svip={svip} explored={level} />
      {purchase && (
        <>
          <SvipPlanAttempt purchase={purchase} />
          <SvipPlanArea
            svip={svip}
            purchase={purchase}
            busy={isTaken}
            pendingOfferId={pendingOffer?.id}
            onBuy={buy}
            onExplore={() => void navigator.open('/')}
          />
        </>
      )}
      {!isDemo && svip.openMode === 'recharge' && (
        <Button variant="contained" startIcon={<Diamond />} onClick={() => void navigator.open('/carteira')}>
          {tr('Recarregar')}
        </Button>
      )}
      <LevelChoice level={level} onChoose={onExplore} />
      <SvipWebChatPreview
        level={level}
        name={name}
        nickname={hasPrivilege(svip, 'nickname', level)}
        privateBubble={hasPrivilege(svip, 'privateBubble', level)}
      />
      <LevelCard controller={controller} svip={svip} level={level} name={name} />
      {!isDemo && svip.activeLevel >= 1 && (
        <>
          <AppearanceSettings controller={controller} svip={svip} />
          <RankingPrivacy controller={controller} svip={svip} />
        </>
      )}
      {svip.mode === 'recharge' && (
        <Collapsible title={tr('Como funciona')} className={styles.rules}>
          <p>
            {tr(
              'As recargas válidas do mês liberam níveis. Bônus, presentes e créditos administrativos não contam. A virada do mês zera os pontos de progresso, mas preserva os dias restantes dos níveis conquistados. Você pode usar uma aparência inferior sem perder os benefícios do maior nível ainda válido. Estornos e contestações retiram os pontos e podem cancelar benefícios e recompensas. O bônus configurado pelo administrador é entregue em diamantes no dia 1, conforme o nível do mês encerrado. Os descontos se aplicam às recargas web elegíveis; compras nas lojas seguem os preços da Apple e do Google.',
            )}
          </p>
        </Collapsible>
      )}
    </>
  );
}
