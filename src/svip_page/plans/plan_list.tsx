import { localizedInteger } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import { SvipPortrait } from '../../svip/svip_portrait.tsx';
import { Button } from '../../toolkit/button.tsx';
import { useOnScreen } from '../../toolkit/on_screen.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { InfoNotice } from '../../widgets/cards_and_notices.tsx';
import { OwnFace } from '../own_face.tsx';
import { PageSection } from '../page_section.tsx';
import type { SvipState } from '../svip_state.ts';
import { OwnPlan } from './own_plan.tsx';
import styles from './plan_list.module.css';
import { svipPlanDuration, svipPlanName, svipPlanStart } from './plan_names.ts';
import type { SvipPlanOffer } from './plan_offer.ts';
import { PlanInsignia } from './plan_seal.tsx';
import type { SvipPlanPurchase } from './svip_plan_purchase.ts';

interface SvipPlanAreaProps {
  svip: SvipState;
  purchase: SvipPlanPurchase;
  /** Another purchase or change is running. */
  busy: boolean;
  /** The plan that is being bought. */
  pendingOfferId?: string;
  onBuy: (offer: SvipPlanOffer) => void;
  onExplore: () => void;
}

/** The user's current plan, and those that can be bought. */
export function SvipPlanArea({ svip, purchase, busy, pendingOfferId, onBuy, onExplore }: SvipPlanAreaProps) {
  const tr = useTr();
  const isOpen = useSelect(purchase, ({ ready, busy, pending }) => ready && !busy && !pending);
  const { mode, globalMode, openMode, legacyTransition, plan, offers } = svip;
  if (mode !== 'plan') return null;
  const isSold = globalMode === 'plan' && !legacyTransition;
  const canBuy = openMode === 'plan' && !plan && !busy && isOpen;
  return (
    <>
      {plan && <OwnPlan plan={plan} onExplore={onExplore} />}
      {isSold && (
        <PageSection
          title={tr('Escolha seu plano')}
          subtitle={tr('Pagamento único em diamantes. Sem renovação automática.')}
        >
          {offers.length === 0 ? (
            <p className={styles.note}>{tr('Os planos por diamantes ainda não estão disponíveis.')}</p>
          ) : (
            <div className={styles.room}>
              {plan && <InfoNotice text={tr('Você poderá escolher outro plano quando o atual terminar.')} />}
              <div className={styles.plans}>
                {offers.map((offer) => (
                  <PlanCard
                    key={offer.id}
                    offer={offer}
                    canBuy={canBuy}
                    isWanted={offer.id === pendingOfferId}
                    onBuy={() => onBuy(offer)}
                  />
                ))}
              </div>
            </div>
          )}
          <p className={styles.note}>{tr('As missões não exigem presentes nem gastos adicionais.')}</p>
          <p className={styles.note}>
            {tr('As visitas contam após 3 minutos assistidos. Visite e curta lives de criadores diferentes.')}
          </p>
        </PageSection>
      )}
    </>
  );
}

interface PlanCardProps {
  offer: SvipPlanOffer;
  canBuy: boolean;
  isWanted: boolean;
  onBuy: () => void;
}

function PlanCard({ offer, canBuy, isWanted, onBuy }: PlanCardProps) {
  const tr = useTr();
  const animate = useOnScreen();
  const { id, price, enabled, progression, initialLevel } = offer;
  const name = svipPlanName(id);
  return (
    <article className={styles.plan} data-plan={id} data-testid={`svip-plan-${id}`} aria-label={name}>
      <span className={styles.look}>
        <SvipPortrait level={initialLevel} size={76} animate={animate}>
          <OwnFace />
        </SvipPortrait>
      </span>
      <header className={styles.name}>
        <PlanInsignia id={id} className={styles.insignia} />
        <h3>{name}</h3>
      </header>
      <p className={styles.duration}>{svipPlanDuration(offer)}</p>
      <p className={styles.price}>
        <b>{localizedInteger(price)}</b> <span>{tr(price === '1' ? 'diamante' : 'diamantes')}</span>
      </p>
      <p className={styles.start}>{svipPlanStart(offer)}</p>
      <p className={styles.hint}>
        {tr(
          progression === 'instant'
            ? 'Os privilégios duram pelo período do plano.'
            : 'Visite lives, assista e curta para progredir.',
        )}
      </p>
      <Button
        variant="contained"
        className={styles.choose}
        busy={isWanted}
        disabled={!enabled || !canBuy}
        onClick={onBuy}
      >
        {tr(enabled ? 'Escolher plano' : 'Indisponível')}
      </Button>
    </article>
  );
}
