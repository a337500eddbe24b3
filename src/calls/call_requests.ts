import type { ChatController } from '../chat/chat_controller.ts';
import type { JsonMap } from '../data/json.ts';
import { isFinalRefusal } from '../data/refusal.ts';
import { RecentIds } from '../toolkit/recent_ids.ts';

/** The back-end gives a call up by itself when it has heard nothing of one side for this long. */
const longestSilence = 40_000;
const pause = 1_500;
const rememberedCalls = 32;

/** What the back-end is asked to do with calls. Each question can be asked again: it has one effect. */
export class CallRequests {
  private readonly ended = new RecentIds(rememberedCalls);

  constructor(private readonly chat: ChatController) {}

  act(id: string, action: string, more?: JsonMap): Promise<JsonMap> {
    const path = `/chat/calls/${encodeURIComponent(id)}/action`;
    // The page may be closing.
    return this.chat.api.request('POST', path, { body: { action, ...more }, keepalive: true });
  }

  /** A lost answer is asked for once more: the call may have begun without us. */
  async untilAnswered(ask: () => Promise<JsonMap>): Promise<JsonMap> {
    try {
      return await ask();
    } catch (error) {
      if (isFinalRefusal(error)) throw error;
      return ask();
    }
  }

  /**
   * Ends a call, also when the network is away for a moment: the other one would sit in a silent call. Gives nothing
   * when the back-end refuses or never answers.
   */
  async finish(id: string, action: 'end' | 'cancel' | 'reject'): Promise<JsonMap | undefined> {
    this.ended.add(id);
    const { generation } = this.chat;
    const giveUpAt = Date.now() + longestSilence;
    while (true) {
      try {
        return await this.act(id, action);
      } catch (error) {
        if (isFinalRefusal(error) || Date.now() >= giveUpAt) return undefined;
      }
      await new Promise((resolve) => setTimeout(resolve, pause));
      if (this.chat.generation !== generation) return undefined;
    }
  }

  /** This person has ended the call here; the back-end may not know it yet. */
  hasEnded(id: string): boolean {
    return this.ended.has(id);
  }
}
