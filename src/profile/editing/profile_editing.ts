import { failureText } from '../../data/api_failure.ts';
import { tr } from '../../i18n/locale.ts';
import { type ProfileImage, profileImageDataUrl } from '../../people/photo/accepted_photos.ts';
import { profileNameProblem } from '../../people/profile_name.ts';
import type { Drafts } from '../../session/drafts.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { Notifier } from '../../toolkit/notifier.ts';

const form = 'profile.edit';

/**
 * The signed-in person's name and photo while they change them. The name lives among the drafts, so that it outlives a
 * lost session; the photo as long as the editor.
 */
export class ProfileEditing extends Notifier {
  /** What is on its way; one thing at a time. */
  busy: 'photo' | 'save' | undefined;
  /** The newly chosen photo as a data URL. */
  photo: string | undefined;
  error: string | undefined;
  nameProblem: string | undefined;

  private readonly owner: string | undefined;

  constructor(
    private readonly session: SessionController,
    private readonly drafts: Drafts,
  ) {
    super();
    this.owner = session.owner;
  }

  get name(): string {
    return this.drafts.read(form)?.name ?? this.session.user?.displayName ?? '';
  }

  /** Whether there is anything that leaving would lose. */
  get isChanged(): boolean {
    return this.photo !== undefined || this.name.trim() !== this.session.user?.displayName;
  }

  editName(name: string): void {
    this.drafts.write(form, { name });
    this.nameProblem = undefined;
    this.notify();
  }

  /** `pick` gives a cropped photo, or nothing when the person turned away. */
  async choosePhoto(pick: (canContinue: () => boolean) => Promise<ProfileImage | undefined>): Promise<void> {
    if (this.busy || !this.isSameSession()) return;
    await this.run('photo', tr('Não foi possível abrir esta foto. Escolha outra imagem.'), async () => {
      const photo = await pick(() => this.isSameSession());
      if (photo) this.photo = await profileImageDataUrl(photo);
    });
  }

  /** Tells whether name and photo were saved. */
  async save(): Promise<boolean> {
    if (this.busy || !this.isSameSession()) return false;
    this.nameProblem = profileNameProblem(this.name);
    this.notify();
    if (this.nameProblem !== undefined) return false;
    return this.run('save', tr('Não foi possível salvar seu perfil. Tente novamente.'), async () => {
      await this.session.completeProfile(await this.nameToSave(), this.photo);
      if (this.isSameSession()) this.discard();
    });
  }

  /** Name and photo travel together. One that was not changed here may have been changed on another device since. */
  private async nameToSave(): Promise<string> {
    const { session, name } = this;
    if (name.trim() !== session.user?.displayName) return name;
    return (await session.api.currentUser()).displayName;
  }

  /** A name that is the old one again must not undo a newer one at the next time. */
  close(): void {
    if (this.name.trim() === this.session.user?.displayName) this.drafts.forget(form);
  }

  discard(): void {
    this.photo = undefined;
    this.drafts.forget(form);
    this.notify();
  }

  /** Tells whether the work succeeded, in the session in which it began. */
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

  private isSameSession(): boolean {
    return this.owner !== undefined && this.owner === this.session.owner;
  }
}
