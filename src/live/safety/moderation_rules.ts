/** The actions of hosts and moderators against a person. Source texts for `tr`. */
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

/** The durations for muting a person, in seconds. */
export const muteDurations = [300, 900, 3600];

/** Limits for the reason of an action. */
export const minReasonLength = 5;
export const maxReasonLength = 1000;

/** The limit for the details of a report. */
export const maxDetailsLength = 3000;
