import { tr } from '../../../i18n/locale.ts';
import { LiveMessage } from '../../../people/live_message.ts';
import type { LiveLikeEffect } from '../hearts/live_like_effects.ts';

/** A chat line that tells the host about a supreme heart. */
export class LiveLikeSystemMessage extends LiveMessage {
  readonly highlightQueued: boolean;

  constructor(
    effect: LiveLikeEffect,
    /** The id of the chat line after which it is sorted. */
    readonly sortKey: bigint,
  ) {
    super({
      id: `local-supreme-like-${effect.id}`,
      type: 'system',
      createdAt: new Date(effect.createdAt).toISOString(),
    });
    this.highlightQueued = effect.highlightQueued === true;
  }

  get briefText(): string {
    return this.highlightQueued
      ? tr('Coração Supremo recebido! +15 min na fila.')
      : tr('Coração Supremo recebido! +15 min de destaque.');
  }

  override get displayText(): string {
    return this.highlightQueued
      ? tr('Você recebeu o Coração Supremo! Mais 15 minutos de destaque entraram na fila.')
      : tr('Parabéns! Você recebeu o Coração Supremo. Sua live ganhou 15 minutos de destaque.');
  }
}
