import AddBusiness from '@mui/icons-material/AddBusinessRounded';
import GroupAdd from '@mui/icons-material/GroupAddRounded';
import Insights from '@mui/icons-material/InsightsRounded';
import Refresh from '@mui/icons-material/RefreshRounded';
import { useEffect, useState } from 'react';
import { useTr } from '../i18n/locale.ts';
import { useApi, useSession } from '../scopes.tsx';
import { useShownOnPage } from '../session/outcome_snack_bar.ts';
import { Button } from '../toolkit/button.tsx';
import { useNavigator, useRoute } from '../toolkit/navigator.tsx';
import { usePolling } from '../toolkit/on_screen.ts';
import { showSnackBar } from '../toolkit/snack_bar.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { InfoNotice } from '../widgets/cards_and_notices.tsx';
import { LoadingSpinner } from '../widgets/list_parts.tsx';
import { AgencyHub } from './agency_hub.ts';
import { AgencyHeading, AgencyPathCard, AgencyPaths } from './agency_parts.tsx';
import styles from './agency_screen.module.css';
import { confirmEnd } from './confirm_leaving.tsx';
import { ApplicationCard, OwnAgencyCard } from './founding/own_agency_card.tsx';
import { showAgencyJoinSheet } from './joining/join_sheet.tsx';
import { MemberCard } from './member_card.tsx';
import { MembershipHistory, SpokenEnd } from './membership_history.tsx';

/** The user's agency page: their own agency or application, their membership, or how to get either. */
export function AgencyScreen() {
  const userId = useSelect(useSession(), (session) => session.user?.id);
  return <Hub key={userId} />;
}

function Hub() {
  const tr = useTr();
  const api = useApi();
  const navigator = useNavigator();
  const [hub] = useState(() => new AgencyHub(api));
  const standing = useSelect(hub, (hub) => hub.standing);
  const loading = useSelect(hub, (hub) => hub.loading);
  const error = useSelect(hub, (hub) => hub.error);
  usePolling(() => {
    if (!hub.busy) void hub.load({ quiet: true });
  }, 20_000);
  useShownOnPage(hub);
  useEffect(() => () => hub.dispose(), [hub]);
  return (
    <div className={styles.page}>
      <div className={styles.top}>
        <AgencyHeading
          title={tr('O próximo passo\npode ser em equipe.')}
          subtitle={tr('Encontre seu lugar ou construa uma nova agência.')}
        />
        <Button variant="outlined" startIcon={<Insights />} onClick={() => void navigator.open('/agencia/jornada')}>
          {tr('Minha jornada, convites e atendimento')}
        </Button>
      </div>
      <SpokenEnd hub={hub} />
      {error !== undefined ? (
        <>
          <InfoNotice text={error} error />
          <Button
            className={styles.retry}
            variant="outlined"
            startIcon={<Refresh />}
            disabled={loading}
            onClick={() => void hub.load()}
          >
            {tr('Tentar novamente')}
          </Button>
        </>
      ) : standing ? (
        <>
          <Place hub={hub} />
          {standing.history.length > 0 && <MembershipHistory history={standing.history} />}
          <p className={styles.note}>
            {tr(
              'Toda agência passa pela análise da equipe Orvik. Após a aprovação, você recebe acesso ao portal de gestão.',
            )}
          </p>
        </>
      ) : (
        <LoadingSpinner />
      )}
    </div>
  );
}

/** The user's membership, or their application and own agency, or the cards for joining and founding. */
function Place({ hub }: { hub: AgencyHub }) {
  const tr = useTr();
  const navigator = useNavigator();
  const route = useRoute();
  const { application, current, agency } = useSelect(hub, (hub) => hub.standing)!;
  const busy = useSelect(hub, (hub) => hub.busy);
  if (current) return <MemberCard hub={hub} membership={current} />;

  const apply = () => void navigator.open('/agencia/solicitar');
  const join = async () => {
    if (!(await showAgencyJoinSheet(navigator)) || !route.isActive) return;
    showSnackBar(tr('Solicitação enviada à agência.'));
    void hub.load();
  };
  const cancel = async () => {
    const agreed = await confirmEnd(navigator, 'application');
    if (agreed && route.isActive) await hub.cancelApplication();
  };
  const canCancel = application?.status === 'pending' || application?.status === 'changes_requested';
  const isOver = application?.status === 'rejected' || application?.status === 'cancelled';
  return (
    <>
      {agency && <OwnAgencyCard agency={agency} />}
      {application && <ApplicationCard hub={hub} application={application} onApply={apply} />}
      {canCancel && (
        <Button className={styles.cancel} disabled={busy} onClick={() => void cancel()}>
          {tr('Cancelar minha solicitação')}
        </Button>
      )}
      {(!application || isOver) && (
        <AgencyPaths>
          <AgencyPathCard
            icon={GroupAdd}
            title={tr('Entrar em uma agência')}
            body={tr('Encontre uma equipe que combine com você e sua forma de criar.')}
            action={tr('Entrar com código da agência')}
            onPress={() => void join()}
          />
          <AgencyPathCard
            icon={AddBusiness}
            title={tr('Criar minha agência')}
            body={tr('Está começando ou já tem uma equipe? Conte seu plano e envie sua solicitação.')}
            action={tr('Começar minha solicitação')}
            tone="second"
            onPress={apply}
          />
        </AgencyPaths>
      )}
    </>
  );
}
