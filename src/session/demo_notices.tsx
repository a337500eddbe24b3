import { type ReactNode, useState } from 'react';
import type { DemoRoom } from '../data/demo_room.ts';
import { useTr } from '../i18n/locale.ts';
import { useSession } from '../scopes.tsx';
import { useInterval } from '../toolkit/app_lifecycle.ts';
import { useSelect } from '../toolkit/use_select.ts';
import { BarPage } from '../widgets/bar_page.tsx';
import styles from './demo_notices.module.css';

/** A narrow bar with one line about the public demonstration. `message` is translated. */
export function DemoNotice({ message }: { message: string }) {
  return <p className={styles.notice}>{message}</p>;
}

/**
 * Shows a permanent notice during the public demonstration that the money isn't real. The content keeps its place in
 * the tree when the notice appears or disappears, because remounting would restart a running live.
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

/** Replaces a feature that the demonstration doesn't allow. */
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

/** The notice in a live of the demonstration, with the remaining time of the broadcast. */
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
