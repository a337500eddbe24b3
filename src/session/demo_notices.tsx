import { type ReactNode, useState } from 'react';
import type { DemoRoom } from '../data/public_demo.ts';
import { useTr } from '../i18n/locale.ts';
import { useSession } from '../scopes.tsx';
import { useInterval } from '../toolkit/app_lifecycle.ts';
import { useSelect } from '../toolkit/use_select.ts';
import { BarPage } from '../widgets/bar_page.tsx';
import styles from './demo_notices.module.css';

/** A thin strip with one line about the public demonstration. The text comes translated. */
export function DemoNotice({ message }: { message: string }) {
  return <p className={styles.notice}>{message}</p>;
}

/**
 * Keeps telling a visitor of the public demonstration that nothing here is real money. The content stays in its place
 * when a demonstration begins or ends: a running live must not start anew for a strip of text.
 */
export function DemoSessionFrame({ children }: { children: ReactNode }) {
  const demo = useSelect(useSession(), (session) => session.api.effectiveDemo);
  return (
    <div className={styles.frame}>
      {demo.enabled && <SessionNotice maxLiveSeconds={demo.maxLiveSeconds} />}
      <div className={styles.content}>{children}</div>
    </div>
  );
}

function SessionNotice({ maxLiveSeconds }: { maxLiveSeconds: number }) {
  const tr = useTr();
  const money = tr('Demonstração pública: os saldos e presentes são simulados, sem valor monetário.');
  const limit = tr('Demonstração pública · limite de transmissão: {0}s', [maxLiveSeconds || '—']);
  return <DemoNotice message={`${money} ${limit}`} />;
}

/** Stands in for a feature that the demonstration does not allow. */
export function DemoReadOnlyScreen({ message }: { message: string }) {
  const tr = useTr();
  return (
    <BarPage title={tr('Demonstração pública')}>
      <div className={styles.readOnly}>
        <p>{tr(message)}</p>
      </div>
    </BarPage>
  );
}

/** The strip of a demonstration's live, with the time that its broadcast has left. */
export function DemoRoomNotice({ room }: { room: DemoRoom }) {
  const tr = useTr();
  const [now, setNow] = useState(() => new Date());
  const isShowcase = room.kind === 'showcase';
  useInterval(() => setNow(new Date()), isShowcase ? undefined : 1000);
  if (isShowcase) {
    return (
      <DemoNotice message={tr('Sala de demonstração com conteúdo pré-gravado. Chat e presentes são simulados.')} />
    );
  }
  const seconds = room.remainingAt(now);
  if (seconds === 0) {
    return <DemoNotice message={tr('O prazo da demonstração terminou. Aguardando confirmação do servidor.')} />;
  }
  if (seconds === undefined) {
    return <DemoNotice message={tr('Demonstração pública · limite de transmissão: {0}s', [room.maxLiveSeconds])} />;
  }
  return <DemoNotice message={tr('Demonstração pública · tempo restante: {0}s', [seconds])} />;
}
