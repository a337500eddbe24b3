import type { PageNavigator, StackRoute } from '../../toolkit/navigator.tsx';
import { Notifier } from '../../toolkit/notifier.ts';
import type { LiveController } from '../room/live_controller.ts';
import { titleProblem } from './title_length.ts';

export interface FormProblems {
  title?: string;
  game?: string;
}

/**
 * What a person does before going live. It owns the live that is to come: its room takes it over when it is up, and
 * otherwise it goes with the page, together with camera and microphone.
 */
export abstract class LivePreparation extends Notifier {
  title = '';
  /** What is wrong with the form, since the last start. */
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
    const title = titleProblem(this.title);
    return title === undefined ? {} : { title };
  }

  /** Goes live, and to the room. Nothing is waited for before `publish`, because browsers share a screen only in a tap. */
  async start(): Promise<void> {
    // The page stays in view until the room covers it.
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

  /** To another way of going live, which may need the camera that this one holds. */
  async changeTo(route: string): Promise<void> {
    await this.live.close();
    if (this.route.isActive) void this.navigator.replace(route, undefined, this.route);
  }

  dispose(): void {
    if (!this.handedOver) this.live.dispose();
    this.clearListeners();
  }
}
