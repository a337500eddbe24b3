/** The state of the connection to a live. live_tag.tsx and connection_notice.tsx have its texts. */
export type LivePhase = 'preparing' | 'connecting' | 'connected' | 'interrupted' | 'ended' | 'failed';
