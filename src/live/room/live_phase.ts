/** The state of the connection to a live. live_tag.tsx and connection_notice.tsx have its texts. */
export type LivePhase = 'preparing' | 'connecting' | 'connected' | 'interrupted' | 'ended' | 'failed';

/** The phases that may follow each phase. Any other change is stale: `LiveController.changePhase` ignores it. */
export const nextPhases: Readonly<Record<LivePhase, readonly LivePhase[]>> = {
  preparing: ['connecting', 'failed', 'ended'],
  connecting: ['connected', 'interrupted', 'failed', 'ended'],
  connected: ['connecting', 'interrupted', 'failed', 'ended'],
  interrupted: ['connecting', 'connected', 'failed', 'ended'],
  // Slow media may still connect after their timeout. A host can end a failed live, which is interrupted until then.
  failed: ['preparing', 'connecting', 'connected', 'interrupted', 'ended'],
  // The form before a live reuses its controller when a start has ended early.
  ended: ['preparing'],
};
