/** How the connection to a live stands. What people read of it stands in live_tag.tsx and connection_notice.tsx. */
export type LivePhase = 'preparing' | 'connecting' | 'connected' | 'interrupted' | 'ended' | 'failed';
