import { tr } from '../../i18n/locale.ts';
import { type ProfileImage, profileImageDataUrl } from '../../people/photo/accepted_photos.ts';
import { profileNameProblem } from '../../people/profile_name.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import type { Drafts } from '../drafts.ts';
import type { SessionController } from '../session_controller.ts';
import { providerError } from '../sign_in/sign_in_providers.ts';

/** The back-end's placeholder for users without a name. */
const unnamed = 'Novo usuário';
const form = 'profile.setup';

/**
 * Name and photo of a new user. The name is saved as a draft and survives a reload; the photo is kept in memory until
 * the last form closes or the session ends.
 */
export class ProfileSetup extends Notifier {
  /** The running action. Only one runs at a time. */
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

  /**
   * Returns the instance that all pages share. While the profile is incomplete, every page of the stack shows this
   * form, and Back must show the same name and photo.
   */
  static of(session: SessionController, drafts: Drafts): ProfileSetup {
    const setup = ProfileSetup.shared.get(session) ?? new ProfileSetup(session, drafts);
    ProfileSetup.shared.set(session, setup);
    return setup;
  }

  get name(): string {
    const given = this.session.user?.displayName ?? '';
    return this.drafts.read(form)?.name ?? (given === unnamed ? '' : given);
  }

  /**
   * Follows the session until the returned function is called. Closing the last form drops the photo and what is in
   * flight.
   */
  open(): () => void {
    const stop = this.session.subscribe(() => this.bind());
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

  /** `pick` returns a cropped photo, or `undefined` if the user cancelled. */
  async choosePhoto(pick: (canContinue: () => boolean) => Promise<ProfileImage | undefined>): Promise<void> {
    const isCurrent = this.watch();
    if (this.busy || !isCurrent()) return;
    await this.run('photo', isCurrent, async () => {
      const photo = await pick(isCurrent);
      const url = photo && (await profileImageDataUrl(photo));
      if (url && isCurrent()) this.photo = url;
    });
  }

  async save(): Promise<void> {
    if (this.busy) return;
    this.nameProblem = profileNameProblem(this.name);
    this.notify();
    const isCurrent = this.watch();
    const { user } = this.session;
    if (this.nameProblem !== undefined || !user || !isCurrent()) return;
    const demo = this.session.api.effectiveDemo;
    if (demo.enabled && !demo.canCompleteProfile) return;
    await this.run('save', isCurrent, async () => {
      if (!this.photo && !user.avatarUrl) {
        // The photo may have been saved in another tab, or just before a reload.
        await this.session.refreshSession();
        if (!this.session.user?.avatarUrl) this.error = tr('Adicione uma foto para completar seu perfil.');
        return;
      }
      await this.session.completeProfile(this.name, this.photo);
      if (this.session.user?.id === user.id && this.session.user.profileCompleted) this.drafts.delete(form);
    });
  }

  private async run(what: 'photo' | 'save', isCurrent: () => boolean, work: () => Promise<void>): Promise<void> {
    this.busy = what;
    this.error = undefined;
    this.notify();
    try {
      await work();
    } catch (error) {
      if (isCurrent()) this.error = providerError(error);
    }
    if (!isCurrent()) return;
    this.busy = undefined;
    this.notify();
  }

  /** Resets the form when the user or the session has changed, and drops what is in flight. */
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

  /** Returns a function that tells whether the form is still open in the same session. */
  private watch(): () => boolean {
    const isLatest = this.bindings.watch();
    const { owner } = this;
    return () => isLatest() && owner !== undefined && owner === this.session.owner;
  }
}
