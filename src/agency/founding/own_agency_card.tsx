/*
 * Shows two cards: one for the state of an application, one for an agency that the user already
 * owns. The first derives its text, color and buttons from the application passed in, and uses the
 * hub for refreshing and for the busy state. The second displays the figures of the agency and
 * copies its code to the clipboard.
 */
import ContentCopy from '@mui/icons-material/ContentCopyRounded';
import Edit from '@mui/icons-material/EditRounded';
import OpenInNew from '@mui/icons-material/OpenInNewRounded';
import { Tooltip } from '@mui/material';
import { lookUp } from '../../data/look_up.ts';
import { copyText } from '../../device/clipboard.ts';
import { inCapitals, shortDate } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import { useApi } from '../../scopes.tsx';
import { Button, IconButton } from '../../toolkit/button.tsx';
import { useRoute } from '../../toolkit/navigator.tsx';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { InfoNotice, SurfaceCard, Tag } from '../../widgets/cards_and_notices.tsx';
import { RefreshButton } from '../../widgets/refresh_button.tsx';
import styles from '../agency_card.module.css';
import type { AgencyHub, OwnAgency } from '../agency_hub.ts';
import { openAgencyPortal } from '../open_agency_portal.ts';
import type { AgencyApplication } from './founding_application.ts';

/**
 * The fallback for each status that has no entry in explanations, which includes an application
 * still waiting for a decision.
 */
const received = 'Recebemos sua solicitação. Você será avisado nas notificações assim que a análise for concluída.';
/**
 * Keyed by status. The texts are translated on rendering, so they must stay plain source texts
 * here.
 */
const explanations: Record<string, string> = {
  approved:
    'Sua agência está pronta para o próximo passo. Abra o portal e confirme seu autenticador para gerenciar a equipe.',
  changes_requested: 'A equipe solicitou alguns ajustes. Confira a orientação e atualize sua solicitação.',
  rejected: 'Sua solicitação não foi aprovada. Confira o motivo antes de enviar uma nova proposta.',
};

interface ApplicationCardProps {
  /**
   * Used only to reload and to show that loading is in progress. The application itself comes as
   * its own property.
   */
  hub: AgencyHub;
  application: AgencyApplication;
  /**
   * Called both for revising an application and for starting over after a rejection. The caller
   * decides what opens.
   */
  onApply: () => void;
}

/** The status of the user's application. Screen readers announce changes. */
export function ApplicationCard({ hub, application, onApply }: ApplicationCardProps) {
  const tr = useTr();
  const api = useApi();
  const route = useRoute();
  // Keeps the card visible during a refresh: only the refresh button shows that the hub is
  // loading.
  const loading = useSelect(hub, (hub) => hub.loading);
  const { status, kind, createdAt, reviewReason } = application;
  // Decides both the color of the tag and whether the portal button appears. The button for
  // applying depends on canSubmit instead, and the status merely picks its label: a rejected
  // application offers a new one, any other a revision.
  const isApproved = status === 'approved';
  // The live region holds the tag, name, date and explanation, so these are announced when a
  // refresh changes them. The heading, the reason of the review and the buttons are outside it. An
  // empty reason shows no notice.
  return (
    <SurfaceCard className={styles.card}>
      <div className={styles.row}>
        <h2 className={styles.caption}>{tr('Sua solicitação')}</h2>
        <RefreshButton label={tr('Atualizar solicitação')} busy={loading} onRefresh={() => void hub.load()} />
      </div>
      <div role="status" className={styles.state}>
        <Tag label={inCapitals(application.statusLabel)} color={isApproved ? 'var(--success)' : undefined} />
        <p className={styles.name}>
          <bdi>{application.name}</bdi>
        </p>
        <p className={styles.muted}>
          {tr('{0} · Enviada em {1}', [
            kind === 'new' ? tr('Nova agência') : tr('Agência existente'),
            shortDate(createdAt),
          ])}
        </p>
        <p className={styles.text}>{tr(lookUp(explanations, status) ?? received)}</p>
      </div>
      {reviewReason !== '' && <InfoNotice text={reviewReason} />}
      {isApproved && (
        <Button
          variant="contained"
          data-main
          startIcon={<OpenInNew />}
          onClick={() => void openAgencyPortal(api, route)}
        >
          {tr('Abrir portal da agência')}
        </Button>
      )}
      {application.canSubmit && (
        <Button variant="contained" data-main startIcon={<Edit />} onClick={onApply}>
          {status === 'rejected' ? tr('Criar nova solicitação') : tr('Revisar solicitação')}
        </Button>
      )}
    </SurfaceCard>
  );
}

/** The agency that the user owns, with the code that streamers need to join. */
export function OwnAgencyCard({ agency }: { agency: OwnAgency }) {
  const tr = useTr();
  const route = useRoute();
  const copy = async () => {
    // Confirms only if copying succeeded and the page is still active, so that the message doesn't
    // appear over another page.
    if ((await copyText(agency.code)) && route.isActive) showSnackBar(tr('Código copiado.'));
  };
  // Serves as the tooltip and as the accessible name, since the button contains nothing but an
  // icon.
  const copyLabel = tr('Copiar código da agência');
  // The counts are texts, so the singular is chosen by comparing with '1' and not with a number.
  // '0' therefore takes the plural: "0 streamers".
  return (
    <SurfaceCard className={`${styles.card} ${styles.own}`}>
      <div className={styles.row}>
        <h2 className={styles.name} dir="auto">
          {agency.name}
        </h2>
        <Tooltip title={copyLabel}>
          <IconButton aria-label={copyLabel} onClick={() => void copy()}>
            <ContentCopy />
          </IconButton>
        </Tooltip>
      </div>
      <p className={styles.code}>{tr('Código da agência: {0}', [agency.code])}</p>
      <p>
        {tr(agency.members === '1' ? '{0} streamer' : '{0} streamers', [agency.members])} ·{' '}
        {tr(agency.pending === '1' ? '{0} solicitação de entrada' : '{0} solicitações de entrada', [agency.pending])}
      </p>
      <p className={styles.muted}>
        {tr(
          agency.diamonds === '1'
            ? '{0} diamante recebido pela equipe nos últimos 30 dias'
            : '{0} diamantes recebidos pela equipe nos últimos 30 dias',
          [agency.diamonds],
        )}
      </p>
      <p>{tr('Compartilhe o código. Os streamers solicitam entrada no aplicativo e você analisa no portal.')}</p>
      {agency.isSuspended && (
        <InfoNotice text={tr('Sua agência está suspensa. Consulte a notificação da administração.')} />
      )}
    </SurfaceCard>
  );
}
