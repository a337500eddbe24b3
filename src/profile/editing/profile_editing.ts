import { failureText } from '../../data/api_failure.ts';
import { tr } from '../../i18n/locale.ts';
import { type ProfileImage, profileImageDataUrl } from '../../people/photo/accepted_photos.ts';
import { profileNameProblem } from '../../people/profile_name.ts';
import type { Drafts } from '../../session/drafts.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { Notifier } from '../../toolkit/notifier.ts';

const form = 'profile.edit';

/**
 * Edits the user's name and photo. The name is saved as a draft and survives a lost session; the photo is kept until
 * the editor closes.
 */
export class ProfileEditing extends Notifier {
  /** The running action. Only one runs at a time. */
  busy: 'photo' | 'save' | undefined;
  /** The new photo as a data URL. */
  photo: string | undefined;
  error: string | undefined;
  nameProblem: string | undefined;

  private readonly isSameSession: () => boolean;

  constructor(
    private readonly session: SessionController,
    private readonly drafts: Drafts,
  ) {
    super();
    this.isSameSession = session.api.watchSession();
  }

  get name(): string {
    return this.drafts.read(form)?.name ?? this.session.user?.displayName ?? '';
  }

  /** Whether there are unsaved changes. */
  get isChanged(): boolean {
    return this.photo !== undefined || this.name.trim() !== this.session.user?.displayName;
  }

  editName(name: string): void {
    this.drafts.write(form, { name });
    this.nameProblem = undefined;
    this.notify();
  }

  /** `pick` returns a cropped photo, or `undefined` if the user cancelled. */
  async choosePhoto(pick: (canContinue: () => boolean) => Promise<ProfileImage | undefined>): Promise<void> {
    if (this.busy || !this.isSameSession()) return;
    await this.run('photo', tr('Não foi possível abrir esta foto. Escolha outra imagem.'), async () => {
      const photo = await pick(() => this.isSameSession());
      if (photo) this.photo = await profileImageDataUrl(photo);
    });
  }

  /** Returns whether name and photo were saved. */
  async save(): Promise<boolean> {
    if (this.busy || !this.isSameSession()) return false;
    this.nameProblem = profileNameProblem(this.name);
    this.notify();
    if (this.nameProblem !== undefined) return false;
    return this.run('save', tr('Não foi possível salvar seu perfil. Tente novamente.'), async () => {
      const name = await this.nameToSave();
      if (!this.isSameSession()) return;
      await this.session.completeProfile(name, this.photo);
      if (this.isSameSession()) this.discard();
    });
  }

  /**
   * The back-end always saves both. If the name wasn't edited here, loads it again, because it may have been changed on
   * another device.
   */
  private async nameToSave(): Promise<string> {
    const { session, name } = this;
    if (name.trim() !== session.user?.displayName) return name;
    return (await session.api.currentUser()).displayName;
  }

  /** Deletes an unchanged name from the drafts. Next time, it would replace a newer one. */
  close(): void {
    if (this.name.trim() === this.session.user?.displayName) this.drafts.delete(form);
  }

  discard(): void {
    this.photo = undefined;
    this.drafts.delete(form);
    this.notify();
  }

  /** Returns whether the action succeeded and the session is unchanged. */
  private async run(what: 'photo' | 'save', failure: string, work: () => Promise<void>): Promise<boolean> {
    this.busy = what;
    this.error = undefined;
    this.notify();
    try {
      await work();
      return this.isSameSession();
    } catch (error) {
      this.error = failureText(error, failure);
      return false;
    } finally {
      this.busy = undefined;
      this.notify();
    }
  }
}
