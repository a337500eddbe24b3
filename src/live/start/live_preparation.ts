import { liveTitleLength } from '../../../contract/text_lengths.ts';
import { tr } from '../../i18n/locale.ts';
import type { PageNavigator, StackRoute } from '../../toolkit/navigator.tsx';
import { Notifier } from '../../toolkit/notifier.ts';
import type { LiveController } from '../room/live_controller.ts';

export interface FormProblems {
  title?: string;
  game?: string;
}

/**
 * The form before a live. It owns the `LiveController` until the live's page takes it over. If the live never starts,
 * closing the form disposes the controller and releases camera and microphone.
 */
export abstract class LivePreparation extends Notifier {
  title = '';
  /** What was invalid at the last attempt to start. */
  problems: FormProblems = {};
  private handedOver = false;

  constructor(
    readonly live: LiveController,
    private readonly navigator: PageNavigator,
    private readonly route: StackRoute,
  ) {
    super();
  }

  editTitle(title: string): void {
    this.title = title;
    this.forgiveProblem('title');
  }

  protected forgiveProblem(field: keyof FormProblems): void {
    const { [field]: _, ...others } = this.problems;
    this.problems = others;
    this.notify();
  }

  protected findProblems(): FormProblems {
    const isTooShort = this.title.trim().length < liveTitleLength.min;
    return isTooShort ? { title: tr('Escreva um título com pelo menos 3 caracteres.') } : {};
  }

  /**
   * Starts the live and opens its page. Nothing may be awaited before `publish`, because browsers share a screen only
   * within a tap.
   */
  async start(): Promise<void> {
    // After a start, this page stays visible until the live's page covers it.
    if (this.handedOver || this.live.publishing.starting) return;
    this.problems = this.findProblems();
    this.notify();
    if (Object.keys(this.problems).length > 0) return;
    const isUp = await this.publish();
    if (!isUp || !this.live.room || !this.route.isActive) return;
    this.handedOver = true;
    void this.navigator.replace(`/live/${encodeURIComponent(this.live.room.id)}`, this.live, this.route);
  }

  protected abstract publish(): Promise<boolean>;

  /** Changes to another page that may need the camera, so this one releases it first. */
  async changeTo(route: string): Promise<void> {
    await this.live.close();
    if (this.route.isActive) void this.navigator.replace(route, undefined, this.route);
  }

  dispose(): void {
    if (!this.handedOver) this.live.dispose();
    this.clearListeners();
  }
}
