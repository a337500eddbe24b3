import { ApiFailure, failureText } from '../../data/api_failure.ts';
import { tr } from '../../i18n/locale.ts';
import type { Draft, Drafts } from '../../session/drafts.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { characters, limits } from './about_me_limits.ts';
import { type OwnCard, ownedOnly, readOwnCard } from './own_card.ts';

export type ProfileCardEditorSection = 'badges' | 'publicInformation';

type Text = keyof typeof limits;

/**
 * The signed-in person's public card while they change a part of it. Only what they changed lives here, among the
 * drafts: it outlives a refusal, a lost session, and a newer card from another device.
 */
export class CardEditing extends Notifier {
  card: OwnCard | undefined;
  loading = true;
  saving = false;
  /** The card was changed elsewhere: it has to be loaded anew before anything can be saved. */
  stale = false;
  /** A newer card has come in under changes that are still to be saved. */
  hasMerged = false;
  error: string | undefined;
  /** What is wrong with the texts, since they were last to be saved. */
  problems: Partial<Record<Text, string>> = {};

  private readonly loads = new StaleGuard();
  private readonly owner: string | undefined;
  private readonly form: string;

  constructor(
    private readonly session: SessionController,
    private readonly drafts: Drafts,
    readonly section: ProfileCardEditorSection,
  ) {
    super();
    this.owner = session.owner;
    this.form = `profile.card.${section}`;
  }

  get bio(): string {
    return this.draft.bio ?? this.card?.bio ?? '';
  }

  get city(): string {
    return this.draft.city ?? this.card?.city ?? '';
  }

  get residenceCountryCode(): string | null {
    const chosen = this.draft.residenceCountryCode;
    return chosen === undefined ? (this.card?.residenceCountryCode ?? null) : chosen || null;
  }

  /** The badges chosen for the card, in their order. */
  get badgeIds(): readonly string[] {
    if (!this.card) return [];
    const chosen = this.draft.badges?.split('\n');
    return chosen ? ownedOnly(chosen, this.card.ownedBadges) : this.card.displayedBadges;
  }

  get canSave(): boolean {
    if (!this.card || this.loading || this.saving || this.stale) return false;
    return this.section === 'publicInformation' || this.card.canEditBadges;
  }

  /** Whether there is anything that leaving would lose. */
  get isChanged(): boolean {
    return Object.keys(this.changes).length > 0;
  }

  /** Loads the card. The returned function drops what comes later, and keeps of the draft only what is a change. */
  open(): () => void {
    void this.load();
    return () => {
      this.loads.end();
      if (this.card) this.keepOnly(this.changes);
    };
  }

  async load(): Promise<void> {
    if (this.saving || !this.isSameSession()) return;
    const isLatest = this.loads.begin();
    const current = () => isLatest() && this.isSameSession();
    this.loading = true;
    this.error = undefined;
    this.notify();
    try {
      const card = readOwnCard(await this.session.api.request('GET', '/me/profile-card'));
      if (!current()) return;
      if (this.card) this.keepOnly(this.changes);
      this.card = card;
      this.hasMerged = this.stale && this.isChanged;
      this.stale = false;
    } catch (error) {
      if (!current()) return;
      this.error = failureText(error, tr('Não foi possível carregar seu card. Tente novamente.'));
    }
    this.loading = false;
    this.notify();
  }

  edit(field: Text, text: string): void {
    this.change({ [field]: text });
    const { [field]: _, ...others } = this.problems;
    this.problems = others;
    this.notify();
  }

  chooseResidence(code: string | null): void {
    this.change({ residenceCountryCode: code ?? '' });
  }

  /** A badge that is turned on takes the last place. */
  toggleBadge(id: string, on: boolean): void {
    const { card, badgeIds } = this;
    if (!card?.canEditBadges || badgeIds.includes(id) === on) return;
    if (!on) this.chooseBadges(badgeIds.filter((other) => other !== id));
    else if (badgeIds.length < card.badgeLimit) this.chooseBadges([...badgeIds, id]);
  }

  /** Lets a badge change places with its neighbour. */
  moveBadge(id: string, step: -1 | 1): void {
    const from = this.badgeIds.indexOf(id);
    const to = from + step;
    if (!this.card?.canEditBadges || from < 0 || to < 0 || to >= this.badgeIds.length) return;
    this.chooseBadges(this.badgeIds.toSpliced(from, 1).toSpliced(to, 0, id));
  }

  /** Tells whether the card was saved. */
  async save(): Promise<boolean> {
    const { card } = this;
    if (!card || !this.canSave || !this.isSameSession()) return false;
    this.problems = { ...this.problemOf('bio'), ...this.problemOf('city') };
    this.error = undefined;
    this.saving = Object.keys(this.problems).length === 0;
    this.notify();
    if (!this.saving) return false;
    try {
      const body = this.bodyFor(card);
      await this.session.api.request('POST', '/me/profile-card', { body });
      if (!this.isSameSession()) return false;
      const { eventBadgeIds: displayedBadges, ...texts } = body;
      // On its way out, the editor still shows the card.
      this.card = { ...card, ...texts, displayedBadges };
      this.drafts.forget(this.form);
      return true;
    } catch (error) {
      if (!this.isSameSession()) return false;
      this.error = failureText(error, tr('Não foi possível salvar seu card. Tente novamente.'));
      this.stale = error instanceof ApiFailure && error.code === 'PROFILE_CARD_CHANGED';
      return false;
    } finally {
      this.saving = false;
      this.notify();
    }
  }

  discard(): void {
    this.drafts.forget(this.form);
    this.notify();
  }

  /** The whole card goes out; of the part that isn't shown here, what the back-end said itself. */
  private bodyFor({ revision, bio, city, residenceCountryCode }: OwnCard) {
    const isPublic = this.section === 'publicInformation';
    return {
      revision,
      bio: isPublic ? this.bio.trim() : bio,
      city: isPublic ? this.city.trim() : city,
      residenceCountryCode: isPublic ? this.residenceCountryCode : residenceCountryCode,
      eventBadgeIds: this.badgeIds,
    };
  }

  private problemOf(field: Text): Partial<Record<Text, string>> {
    const limit = limits[field];
    return characters(this[field]) > limit ? { [field]: tr('Use no máximo {0} caracteres.', [limit]) } : {};
  }

  private get draft(): Partial<Record<Text | 'residenceCountryCode' | 'badges', string>> {
    return this.drafts.read(this.form) ?? {};
  }

  /** What differs from the card. A text that was put back as it was is no change. */
  private get changes(): Draft {
    const { card } = this;
    if (!card) return {};
    const known: Draft = {
      bio: card.bio ?? '',
      city: card.city ?? '',
      residenceCountryCode: card.residenceCountryCode ?? '',
      badges: card.displayedBadges.join('\n'),
    };
    return Object.fromEntries(Object.entries(this.draft).filter(([field, text]) => text.trim() !== known[field]));
  }

  private keepOnly(changes: Draft): void {
    this.drafts.forget(this.form);
    if (Object.keys(changes).length > 0) this.drafts.write(this.form, changes);
  }

  private chooseBadges(ids: readonly string[]): void {
    this.change({ badges: ids.join('\n') });
  }

  private change(changes: Draft): void {
    if (this.saving) return;
    this.drafts.write(this.form, changes);
    this.notify();
  }

  private isSameSession(): boolean {
    return this.owner !== undefined && this.owner === this.session.owner;
  }
}
