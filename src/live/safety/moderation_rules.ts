/** What hosts and moderators can do about somebody. Source texts. */
export const moderationActions = {
  mute: 'Silenciar chat',
  unmute: 'Liberar chat',
  remove: 'Remover por 5 minutos',
  ban: 'Banir desta live',
  unban: 'Liberar acesso à live',
  promote: 'Tornar moderador',
  demote: 'Retirar moderação',
} as const;

export type ModerationAction = keyof typeof moderationActions;

/** For how long somebody can be silenced, in seconds. */
export const muteDurations = [300, 900, 3600];

/** Of the reason for an action. */
export const shortestReason = 5;
export const longestReason = 1000;

/** Of what somebody adds to a report. */
export const longestDetails = 3000;
