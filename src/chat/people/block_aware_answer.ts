import { failureText } from '../../data/api_failure.ts';
import type { JsonMap } from '../../data/json.ts';
import { tr } from '../../i18n/locale.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import type { ChatController } from '../chat_controller.ts';

/**
 * A response that depends on who has blocked whom. It is loaded again whenever that changes, and the old one stays
 * until then.
 */
export class BlockAwareAnswer extends Notifier {
  answer: JsonMap | undefined;
  error: string | undefined;

  private readonly loads = new StaleGuard();
  private readonly stopListening: () => void;

  constructor(
    private readonly chat: ChatController,
    private readonly path: string,
  ) {
    super();
    this.stopListening = chat.events.listen(({ type }) => {
      if (type === 'block') void this.load();
    });
    void this.load();
  }

  async load(): Promise<void> {
    const current = this.loads.begin();
    try {
      const answer = await this.chat.api.request('GET', this.path);
      if (!current()) return;
      this.answer = answer;
      this.error = undefined;
    } catch (error) {
      if (!current()) return;
      this.answer = undefined;
      this.error = failureText(error, tr('Tente novamente.'));
    }
    this.notify();
  }

  dispose(): void {
    this.loads.end();
    this.stopListening();
    this.clearListeners();
  }
}
