import { tr } from '../../i18n/locale.ts';
import { type ProfileImage, profileImageDataUrl } from '../../people/photo/accepted_photos.ts';
import { profileNameProblem } from '../../people/profile_name.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import type { Drafts } from '../drafts.ts';
import type { SessionController } from '../session_controller.ts';
import { providerError } from '../sign_in/sign_in_providers.ts';

/** The name that the service gives to somebody who has none yet. */
const unnamed = 'Novo usuário';
const form = 'profile.setup';

/**
 * A new person's name and photo. The name lives among the drafts, so that it outlives a reload; the photo as long as
 * the session.
 */
export class ProfileSetup extends Notifier {
  /** What is on its way; one thing at a time. */
  busy: 'photo' | 'save' | undefined;
  /** The chosen photo as a data URL. */
  photo: string | undefined;
  error: string | undefined;
  nameProblem: string | undefined;

  private static readonly shared = new WeakMap<SessionController, ProfileSetup>();
  private readonly bindings = new StaleGuard();
  private owner: string | undefined;
  private openForms = 0;

  constructor(
    private readonly session: SessionController,
    private readonly drafts: Drafts,
  ) {
    super();
    this.bind();
  }

  /** Every page of the stack shows the form: whoever goes back finds in the next one what they have chosen. */
  static of(session: SessionController, drafts: Drafts): ProfileSetup {
    const setup = ProfileSetup.shared.get(session) ?? new ProfileSetup(session, drafts);
    ProfileSetup.shared.set(session, setup);
    return setup;
  }

  get name(): string {
    const given = this.session.user?.displayName ?? '';
    return this.drafts.read(form)?.name ?? (given === unnamed ? '' : given);
  }

  /** Follows the session until the returned function is called. What is on its way ends with the last form. */
  open(): () => void {
    const stop = this.session.addListener(() => this.bind());
    this.openForms++;
    this.bind();
    return () => {
      stop();
      if (--this.openForms > 0) return;
      this.bindings.end();
      this.busy = undefined;
      this.photo = undefined;
    };
  }

  editName(name: string): void {
    this.drafts.write(form, { name });
    this.nameProblem = undefined;
    this.notify();
  }

  /** `pick` gives a cropped photo, or nothing when the person turned away. */
  async choosePhoto(pick: (canContinue: () => boolean) => Promise<ProfileImage | undefined>): Promise<void> {
    const current = this.watch();
    if (this.busy || !current()) return;
    await this.run('photo', current, async () => {
      const photo = await pick(current);
      const url = photo && (await profileImageDataUrl(photo));
      if (url && current()) this.photo = url;
    });
  }

  async save(): Promise<void> {
    if (this.busy) return;
    this.nameProblem = profileNameProblem(this.name);
    this.notify();
    const current = this.watch();
    const { user } = this.session;
    if (this.nameProblem !== undefined || !user || !current()) return;
    const demo = this.session.api.effectiveDemo;
    if (demo.enabled && !demo.canCompleteProfile) return;
    await this.run('save', current, async () => {
      if (!this.photo && !user.avatarUrl) {
        // It may have been sent in another tab, or just before this page was loaded anew.
        await this.session.refreshSession();
        if (!this.session.user?.avatarUrl) this.error = tr('Adicione uma foto para completar seu perfil.');
        return;
      }
      await this.session.completeProfile(this.name, this.photo);
      if (this.session.user?.id === user.id && this.session.user.profileCompleted) this.drafts.forget(form);
    });
  }

  private async run(what: 'photo' | 'save', current: () => boolean, work: () => Promise<void>): Promise<void> {
    this.busy = what;
    this.error = undefined;
    this.notify();
    try {
      await work();
    } catch (error) {
      if (current()) this.error = providerError(error);
    }
    if (!current()) return;
    this.busy = undefined;
    this.notify();
  }

  /** Another person or another session: what belongs to the old one is dropped, what is on its way too. */
  private bind(): void {
    const { owner } = this.session;
    if (owner === this.owner) return;
    this.bindings.end();
    this.owner = owner;
    this.busy = undefined;
    this.photo = undefined;
    this.error = undefined;
    this.nameProblem = undefined;
    this.notify();
  }

  /** Whether the screen is still there, for the same person in the same session. */
  private watch(): () => boolean {
    const bound = this.bindings.watch();
    const { owner } = this;
    return () => bound() && owner !== undefined && owner === this.session.owner;
  }
}
