/*
 * Draws the card for one membership or join request and runs the two actions a user can take on
 * it. `membership.status` picks the tag, the sentence and the label of the leaving button, while
 * `platformStatus` picks the registration notice and decides whether the presentation button
 * appears. Both actions first wait for the user through the navigator and turn to the hub
 * afterwards. `hub.busy` disables both buttons meanwhile.
 */
import Chat from '@mui/icons-material/ChatRounded';
import CheckCircle from '@mui/icons-material/CheckCircleRounded';
import VideoCall from '@mui/icons-material/VideoCallRounded';
import { lookUp } from '../data/look_up.ts';
import { useTr } from '../i18n/locale.ts';
import { Button } from '../toolkit/button.tsx';
import { useNavigator, useRoute } from '../toolkit/navigator.tsx';
import { showSnackBar } from '../toolkit/snack_bar.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { InfoNotice, SurfaceCard, Tag } from '../widgets/cards_and_notices.tsx';
import styles from './agency_card.module.css';
import type { AgencyHub } from './agency_hub.ts';
import type { AgencyMembership } from './agency_membership.ts';
import { confirmEnd } from './confirm_leaving.tsx';
import { introduceYourself } from './introduction_video/introduction_page.tsx';

/**
 * Shown when the lookup in `registrations` gives nothing. That is the case for `draft`, which has
 * no entry there.
 */
const presentationAwaited = 'Envie sua apresentação e um vídeo de 10 segundos para a agência encaminhar seu cadastro.';
/**
 * The presentation button appears in these two statuses. In `changes_requested` it accompanies the
 * notice from `registrations`, and in `submitted`, `approved` and `rejected` the notice stands
 * without a button.
 */
const awaitsPresentation = ['draft', 'changes_requested'];
/**
 * Keyed by `platformStatus`. The texts are kept as they are here and go through `tr` during
 * rendering, because this object is built once, when the module loads.
 */
const registrations: Record<string, string> = {
  submitted:
    'Cadastro encaminhado à administração. Prazo de análise: até 15 dias. O fim do prazo não aprova automaticamente.',
  changes_requested:
    'A administração pediu informações adicionais. Atualize sua apresentação para a agência encaminhar novamente.',
  approved: 'Cadastro aprovado pela administração.',
  rejected: 'Cadastro recusado pela administração.',
};

/**
 * Used for the status `pending`. Any other status gets `joined`, so both objects need the same
 * four keys.
 */
const asked = {
  tag: 'ENTRADA EM ANÁLISE',
  color: undefined,
  text: 'A agência recebeu sua solicitação. Você será avisado quando houver uma resposta.',
  end: 'Cancelar solicitação',
};
const joined = {
  tag: 'MINHA EQUIPE',
  color: 'var(--success)',
  text: 'Você faz parte desta agência. Seu saldo é pessoal e a agência acompanha os resultados das suas lives durante o vínculo.',
  end: 'Sair da agência',
};

/** The agency that the user belongs to or has requested to join, and the status of the registration. */
export function MemberCard({ hub, membership }: { hub: AgencyHub; membership: AgencyMembership }) {
  const tr = useTr();
  const navigator = useNavigator();
  const route = useRoute();
  const busy = useSelect(hub, (hub) => hub.busy);
  const { agency, platformStatus, platformReason, reviewDueAt, reason } = membership;
  const words = membership.status === 'pending' ? asked : joined;
  // The same button withdraws a request or leaves the agency. The status decides which question is
  // asked, but both answers lead to `endMembership`.
  const end = async () => {
    const agreed = await confirmEnd(navigator, membership.status === 'pending' ? 'request' : 'membership');
    // The page may have been left while the question was open, so an agreement counts only if this
    // route is still active.
    if (agreed && route.isActive) await hub.endMembership();
  };
  const present = async () => {
    // Without a completed presentation there is neither a message nor a reload.
    if (!(await introduceYourself(navigator, membership))) return;
    showSnackBar(tr('Apresentação enviada à agência.'));
    // The card draws from its `membership` prop, so a change such as `hasVideo` shows once a fresh
    // membership is passed in.
    void hub.load({ quiet: true });
  };
  return (
    <SurfaceCard className={styles.card}>
      <div role="status" className={styles.state}>
        <Tag label={words.tag} color={words.color} />
        <h2 className={styles.name} dir="auto">
          {agency.name}
        </h2>
        <p className={styles.muted}>{tr('Código {0}', [agency.code])}</p>
        <p className={styles.text}>{tr(words.text)}</p>
        <InfoNotice text={tr(lookUp(registrations, platformStatus) ?? presentationAwaited)} />
        {platformStatus === 'draft' && membership.hasVideo && (
          <p className={styles.sent}>
            <CheckCircle />
            {tr('Apresentação enviada à agência.')}
          </p>
        )}
      </div>
      {platformReason !== '' && <p className={styles.text}>{platformReason}</p>}
      {reviewDueAt && <p className={styles.muted}>{tr('Prazo da análise: {0}', [deadline(reviewDueAt)])}</p>}
      {agency.whatsapp !== '' && (
        <Button
          className={styles.contact}
          startIcon={<Chat />}
          onClick={() => window.open(whatsappAddress(agency.whatsapp), '_blank', 'noopener')}
        >
          {tr('WhatsApp da agência')}
        </Button>
      )}
      {agency.isSuspended && (
        <InfoNotice text={tr('Esta agência está temporariamente suspensa. Você continua podendo sair.')} />
      )}
      {reason !== '' && <InfoNotice text={reason} />}
      {awaitsPresentation.includes(platformStatus) && (
        <Button variant="outlined" startIcon={<VideoCall />} disabled={busy} onClick={() => void present()}>
          {membership.hasVideo ? tr('Atualizar apresentação') : tr('Enviar apresentação')}
        </Button>
      )}
      <Button variant="outlined" disabled={busy} onClick={() => void end()}>
        {tr(words.end)}
      </Button>
    </SurfaceCard>
  );
}

/** Encodes the number, so that an agency can't change the address with it. */
function whatsappAddress(number: string): string {
  // Encoding turns a leading plus into `%2B`, which is put back afterwards: `+55 11/9` becomes
  // `%2B55%2011%2F9` and then `+55%2011%2F9`. A literal `%2B` in the input becomes `%252B`, which
  // the replacement doesn't match.
  return `https://wa.me/${encodeURIComponent(number).replaceAll('%2B', '+')}`;
}

/** Formats local time the same in all languages: 2026-03-05 14:07. */
function deadline(moment: Date): string {
  // Pads to two digits: 7 becomes `07`, and 14 stays `14`.
  const two = (part: number) => `${part}`.padStart(2, '0');
  // `getMonth` counts from 0, so March is 2 and needs the added 1 to become `03`.
  const day = [moment.getFullYear(), two(moment.getMonth() + 1), two(moment.getDate())].join('-');
  return `${day} ${two(moment.getHours())}:${two(moment.getMinutes())}`;
}
