import { maxCardLengths } from '../../../contract/text_lengths.ts';
import { connectionFailure, failureOf } from '../../data/api_failure.ts';
import { ServerState } from '../../data/server_state.ts';
import { tr } from '../../i18n/locale.ts';
import type { Draft, Drafts } from '../../session/drafts.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { type OwnCard, ownedOnly, readOwnCard } from './own_card.ts';

export type ProfileCardEditorSection = 'badges' | 'publicInformation';

type Text = keyof typeof maxCardLengths;

/**
 * Edits a part of the user's public card. Only the changed fields are kept, as a draft, so that they survive an error,
 * a lost session, and a newer card from another device.
 */
export class CardEditing extends ServerState<OwnCard> {
  override loading = true;
  saving = false;
  /** The card was changed elsewhere and must be loaded again before saving. */
  stale = false;
  /** A newer card was loaded while there are unsaved changes. */
  hasMerged = false;
  /** The errors of the text fields from the last attempt to save. */
  problems: Partial<Record<Text, string>> = {};

  private readonly form: string;

  constructor(
    session: SessionController,
    private readonly drafts: Drafts,
    readonly section: ProfileCardEditorSection,
  ) {
    super(session.api, connectionFailure('Não foi possível carregar seu card. Tente novamente.'));
    this.form = `profile.card.${section}`;
  }

  get card(): OwnCard | undefined {
    return this.value;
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

  /** The IDs of the chosen badges, in their order. */
  get badgeIds(): readonly string[] {
    if (!this.card) return [];
    const chosen = this.draft.badges?.split('\n');
    return chosen ? ownedOnly(chosen, this.card.ownedBadges) : this.card.displayedBadges;
  }

  get canSave(): boolean {
    if (!this.card || this.loading || this.saving || this.stale) return false;
    return this.section === 'publicInformation' || this.card.canEditBadges;
  }

  /** Whether there are unsaved changes. */
  get isChanged(): boolean {
    return Object.keys(this.changes).length > 0;
  }

  /** Loads the card. The returned function ignores later responses and removes unchanged fields from the draft. */
  open(): () => void {
    void this.load();
    return () => {
      this.cancelLoad();
      if (this.card) this.keepOnly(this.changes);
    };
  }

  override async load(): Promise<void> {
    if (!this.saving) await super.load();
  }

  protected async read(): Promise<OwnCard> {
    return readOwnCard(await this.api.request('GET', '/me/profile-card'));
  }

  override accept(card: OwnCard): void {
    if (this.card) this.keepOnly(this.changes);
    this.value = card;
    this.hasMerged = this.stale && this.isChanged;
    this.stale = false;
    super.accept(card);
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

  /** Adds a badge at the end, or removes it. */
  toggleBadge(id: string, on: boolean): void {
    const { card, badgeIds } = this;
    if (!card?.canEditBadges || badgeIds.includes(id) === on) return;
    if (!on) this.chooseBadges(badgeIds.filter((other) => other !== id));
    else if (badgeIds.length < card.badgeLimit) this.chooseBadges([...badgeIds, id]);
  }

  /** Moves a badge up or down by one position. */
  moveBadge(id: string, step: -1 | 1): void {
    const from = this.badgeIds.indexOf(id);
    const to = from + step;
    if (!this.card?.canEditBadges || from < 0 || to < 0 || to >= this.badgeIds.length) return;
    this.chooseBadges(this.badgeIds.toSpliced(from, 1).toSpliced(to, 0, id));
  }

  /** Returns whether the card was saved. */
  async save(): Promise<boolean> {
    const { card } = this;
    if (!card || !this.canSave || !this.isSameSession()) return false;
    this.problems = { ...this.problemOf('bio'), ...this.problemOf('city') };
    this.failure = undefined;
    this.saving = Object.keys(this.problems).length === 0;
    this.notify();
    if (!this.saving) return false;
    try {
      const body = this.bodyFor(card);
      await this.api.request('POST', '/me/profile-card', { body });
      if (!this.isSameSession()) return false;
      const { eventBadgeIds: displayedBadges, ...texts } = body;
      this.drafts.delete(this.form);
      // The editor still shows the card during its closing animation.
      this.accept({ ...card, ...texts, displayedBadges });
      return true;
    } catch (error) {
      if (!this.isSameSession()) return false;
      this.failure = failureOf(error, 'Não foi possível salvar seu card. Tente novamente.');
      this.stale = this.failure.code === 'PROFILE_CARD_CHANGED';
      return false;
    } finally {
      this.saving = false;
      this.notify();
    }
  }

  discard(): void {
    this.drafts.delete(this.form);
    this.notify();
  }

  /** The back-end expects the whole card. The fields of the other section are sent as they were loaded. */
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
    const limit = maxCardLengths[field];
    return characters(this[field]) > limit ? { [field]: tr('Use no máximo {0} caracteres.', [limit]) } : {};
  }

  private get draft(): Partial<Record<Text | 'residenceCountryCode' | 'badges', string>> {
    return this.drafts.read(this.form) ?? {};
  }

  /** The fields of the draft that differ from the card. */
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
    this.drafts.delete(this.form);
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
}

/** Returns the number of code points, so that an emoji outside of the basic plane counts once. */
export function characters(text: string): number {
  return [...text].length;
}
