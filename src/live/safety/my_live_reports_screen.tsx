/*
 * Shows the signed-in user's reports with their reason, subject, time and status. The outer
 * component only ties the list to the account; the inner one owns a `MyLiveReports`, loads it when
 * mounted and disposes of it when unmounted. The refresh button calls the same `load()`.
 */
import Shield from '@mui/icons-material/ShieldRounded';
import { useEffect, useState } from 'react';
import { lookUp } from '../../data/look_up.ts';
import { dateAndTime } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import { reportReasonTexts } from '../../people/report_reasons.ts';
import { useApi, useSession } from '../../scopes.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { InfoNotice, SurfaceCard } from '../../widgets/cards_and_notices.tsx';
import { LoadingSpinner } from '../../widgets/list_parts.tsx';
import { RefreshButton } from '../../widgets/refresh_button.tsx';
import { MyLiveReports } from './my_live_reports.ts';
import styles from './my_live_reports_screen.module.css';

/** Source texts for `tr`. */
const subjects: Partial<Record<string, string>> = { room: 'Transmissão', person: 'Pessoa' };
/**
 * Any status without an entry is shown as "Analisada · medida aplicada", so a new status with
 * another meaning must be added here. `subjects` works alike: `message` has no entry and gets the
 * fallback "Mensagem".
 */
const states: Partial<Record<string, string>> = {
  pending: 'Aguardando análise',
  dismissed: 'Analisada e arquivada',
};

/** Lists the user's own reports and their status. */
export function MyLiveReportsScreen() {
  const userId = useSelect(useSession(), (session) => session.user?.id);
  // With a new key React mounts a new `OwnReports`, so after a change of account the previous
  // user's reports don't stay on the screen.
  return <OwnReports key={userId} />;
}

function OwnReports() {
  const tr = useTr();
  const api = useApi();
  // Created in the initializer, so that later renders keep the same instance and its loaded
  // reports.
  const [own] = useState(() => new MyLiveReports(api));
  const reports = useSelect(own, (own) => own.value);
  const busy = useSelect(own, (own) => own.loading);
  const error = useSelect(own, (own) => own.error);
  useEffect(() => {
    void own.load();
    return () => own.dispose();
  }, [own]);
  // An error hides the list, even one that has loaded. Without an error, undefined reports mean
  // the spinner and an empty array means the text for no reports. The records have no id, so their
  // place serves as the key.
  return (
    <div className={styles.screen}>
      <header className={styles.header}>
        <h1>{tr('Minhas denúncias')}</h1>
        <RefreshButton label={tr('Atualizar denúncias')} busy={busy} onRefresh={() => void own.load()} />
      </header>
      <p className={styles.note}>
        {tr('Acompanhe suas últimas 100 denúncias. Sua identidade é preservada diante da pessoa denunciada.')}
      </p>
      {error !== undefined && <InfoNotice text={error} error />}
      {error === undefined && !reports && <LoadingSpinner />}
      {error === undefined && reports?.length === 0 && <p>{tr('Você ainda não enviou denúncias.')}</p>}
      {error === undefined && (
        <ul className={styles.list}>
          {reports?.map(({ category, subject, status, createdAt }, place) => (
            <li key={place}>
              <SurfaceCard className={styles.report}>
                <Shield className={styles.icon} />
                <div>
                  <h2>{tr(lookUp(reportReasonTexts, category) ?? 'Denúncia')}</h2>
                  <p>
                    {tr(lookUp(subjects, subject) ?? 'Mensagem')} · {dateAndTime(createdAt)}
                  </p>
                  <p>{tr(lookUp(states, status) ?? 'Analisada · medida aplicada')}</p>
                </div>
              </SurfaceCard>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
