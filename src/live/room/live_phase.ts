export type LivePhase = 'preparing' | 'connecting' | 'connected' | 'interrupted' | 'ended' | 'failed';

/** Source texts of each phase; whoever shows them translates them. */
export const livePhaseTexts: Readonly<Record<LivePhase, { label: string; detail: string }>> = {
  preparing: { label: 'Preparando', detail: 'Preparando…' },
  connecting: { label: 'Conectando…', detail: 'Conectando ao encontro…' },
  connected: { label: 'AO VIVO', detail: 'Ao vivo' },
  interrupted: { label: 'Aguardando conexão', detail: 'Restabelecendo conexão…' },
  ended: { label: 'Encerrada', detail: 'Encerrada' },
  failed: { label: 'Indisponível', detail: 'Não foi possível conectar à live. Tente novamente.' },
};
