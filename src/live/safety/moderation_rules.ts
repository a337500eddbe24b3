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
