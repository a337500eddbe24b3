import Apartment from '@mui/icons-material/ApartmentRounded';
import Close from '@mui/icons-material/CloseRounded';
import GroupAdd from '@mui/icons-material/GroupAddRounded';
import Search from '@mui/icons-material/SearchRounded';
import { InputAdornment, TextField, Tooltip } from '@mui/material';
import { type FormEvent, useState } from 'react';
import { introductionLength } from '../../../contract/text_lengths.ts';
import { jsonText } from '../../data/json.ts';
import { useTr } from '../../i18n/locale.ts';
import { plainDigits } from '../../i18n/typed_digits.ts';
import { useApi, useDrafts } from '../../scopes.tsx';
import { Button, IconButton } from '../../toolkit/button.tsx';
import { dismissKeyboard } from '../../toolkit/keyboard.ts';
import { type PageNavigator, usePopGuard, useRoute } from '../../toolkit/navigator.tsx';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { InfoNotice, OutcomeNotice, SurfaceCard, Tag } from '../../widgets/cards_and_notices.tsx';
import { CountedField } from '../../widgets/counted_field.tsx';
import { showOrvikModalBottomSheet } from '../../widgets/modals.tsx';
import { AgencyJoin, type FoundAgency } from './join_request.ts';
import styles from './join_sheet.module.css';

/** Asks for an agency's code. Closes with true when the request to join was sent. */
export function showAgencyJoinSheet(navigator: PageNavigator): Promise<boolean | undefined> {
  return showOrvikModalBottomSheet<boolean>(navigator, () => <JoinSheet />, {
    safeArea: true,
    tall: true,
    maxWidth: 560,
  });
}

function JoinSheet() {
  const tr = useTr();
  const api = useApi();
  const drafts = useDrafts();
  const route = useRoute();
  const [join] = useState(() => new AgencyJoin(api, drafts));
  const code = useSelect(join, (join) => join.fields.code);
  const agency = useSelect(join, (join) => join.agency);
  const error = useSelect(join, (join) => join.error);
  const busy = useSelect(join, (join) => join.busy);
  usePopGuard(!busy);
  const search = (event: FormEvent) => {
    event.preventDefault();
    dismissKeyboard(event);
    void join.search();
  };
  return (
    <div className={styles.sheet} onTouchMove={dismissKeyboard}>
      <header className={styles.top}>
        <h2>{tr('Encontre sua equipe')}</h2>
        <Tooltip title={tr('Fechar')}>
          <span>
            <IconButton aria-label={tr('Fechar')} disabled={busy} onClick={() => route.close()}>
              <Close />
            </IconButton>
          </span>
        </Tooltip>
      </header>
      <p className={styles.advice}>{tr('Peça o código à agência. Confira os dados antes de solicitar sua entrada.')}</p>
      <form className={styles.form} onSubmit={search} noValidate>
        <TextField
          label={tr('Código da agência')}
          value={code}
          disabled={busy}
          onChange={(event) => join.editCode(event.target.value)}
          slotProps={{
            htmlInput: { inputMode: 'numeric', enterKeyHint: 'search', autoComplete: 'off' },
            input: {
              startAdornment: (
                <InputAdornment position="start">
                  <Apartment />
                </InputAdornment>
              ),
            },
          }}
        />
        <Button
          type="submit"
          variant="outlined"
          fullWidth
          startIcon={<Search />}
          busy={busy}
          busyLabel={tr('Aguarde…')}
        >
          {tr('Buscar agência')}
        </Button>
      </form>
      {error !== undefined && <OutcomeNotice text={error} error />}
      <div role="status" className={styles.found}>
        {agency && <Found agency={agency} />}
      </div>
      {agency?.isRecruiting && <Request join={join} onSent={() => route.close(true)} />}
    </div>
  );
}

function Found({ agency }: { agency: FoundAgency }) {
  const tr = useTr();
  return (
    <>
      <SurfaceCard className={styles.agency}>
        <Tag label="AGÊNCIA ORVIK" />
        <h3 dir="auto">{agency.name}</h3>
        <p className={styles.muted}>{tr('Código {0} · {1}', [jsonText(agency.code) ?? '', agency.country])}</p>
        <p>{tr('Responsável: {0}', [agency.ownerName])}</p>
        {agency.description !== '' && (
          <p>
            <bdi>{agency.description}</bdi>
          </p>
        )}
      </SurfaceCard>
      {!agency.isRecruiting && <InfoNotice text={tr('Esta agência não está recebendo novas solicitações.')} />}
    </>
  );
}

/** The fields for the request to join. */
function Request({ join, onSent }: { join: AgencyJoin; onSent: () => void }) {
  const tr = useTr();
  const { message, whatsapp } = useSelect(join, (join) => join.fields, sameShallow);
  const busy = useSelect(join, (join) => join.busy);
  const send = async (event: FormEvent) => {
    event.preventDefault();
    dismissKeyboard(event);
    if (await join.join()) onSent();
  };
  return (
    <form className={styles.form} onSubmit={(event) => void send(event)} noValidate aria-busy={busy}>
      <CountedField
        label={tr('Apresente-se')}
        placeholder={tr('Conte que tipo de live você faz…')}
        value={message}
        limit={introductionLength.max}
        onEdit={(text) => join.edit('message', text)}
        disabled={busy}
        multiline
        minRows={2}
        maxRows={3}
      />
      <TextField
        label={tr('WhatsApp com código do país')}
        placeholder="+55…"
        type="tel"
        value={whatsapp}
        onChange={(event) => join.edit('whatsapp', plainDigits(event.target.value))}
        disabled={busy}
        slotProps={{ htmlInput: { autoComplete: 'tel' } }}
      />
      <p className={styles.muted}>
        {tr(
          'Depois envie um vídeo de 10 segundos. A agência encaminha o cadastro e a administração decide em até 15 dias. Seu saldo permanece pessoal.',
        )}
      </p>
      <Button type="submit" variant="contained" fullWidth startIcon={<GroupAdd />} disabled={busy}>
        {tr('Solicitar entrada')}
      </Button>
    </form>
  );
}
