import { type ApiFailure, connectionFailure } from '../../data/api_failure.ts';
import type { JsonMap } from '../../data/json.ts';
import { ServerState } from '../../data/server_state.ts';
import type { ChatController } from '../chat_controller.ts';

/** A response that depends on who has blocked whom. It is loaded again whenever that changes. */
export class BlockAwareResponse extends ServerState<JsonMap> {
  protected override readonly keepsFailure = true;
  private readonly unsubscribe: () => void;

  constructor(
    chat: ChatController,
    private readonly path: string,
  ) {
    super(chat.api, connectionFailure('Tente novamente.'));
    this.unsubscribe = chat.events.subscribe(({ type }) => {
      if (type === 'block') void this.load();
    });
    void this.load();
  }

  override dispose(): void {
    this.unsubscribe();
    super.dispose();
  }

  protected read(): Promise<JsonMap> {
    return this.api.request('GET', this.path);
  }

  /** The old response may show a user who has blocked this one since. */
  protected override fail(failure: ApiFailure): void {
    this.value = undefined;
    super.fail(failure);
  }
}
