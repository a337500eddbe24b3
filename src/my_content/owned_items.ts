import { connectionFailure } from '../data/api_failure.ts';
import { readInstant } from '../data/instant.ts';
import { isJsonMap, type JsonMap, jsonInt, jsonList, jsonMap } from '../data/json.ts';
import { retryOnce } from '../data/retry.ts';
import { ServerClock } from '../data/server_clock.ts';
import { type LoadOptions, ServerState } from '../data/server_state.ts';
import { AvatarFrame } from '../people/avatar_frame.ts';
import { OutfitCache } from '../people/outfit_cache.ts';
import { outcomeSnackBar } from '../session/outcome_snack_bar.ts';
import type { SessionController } from '../session/session_controller.ts';
import { savePreferences } from '../svip/save_preferences.ts';
import { appLifecycle } from '../toolkit/app_lifecycle.ts';
import { type BoughtSection, type ContentItem, type ContentSection, listContent } from './items_and_end_dates.ts';

const refreshInterval = 30_000;

const shopPaths: Readonly<Record<BoughtSection, string>> = { bubbles: '/bubbles', entrances: '/entries' };

/** Preferences of the membership that take off bought items of the same section. */
const rivalPreferences: Readonly<Record<BoughtSection, readonly string[]>> = {
  bubbles: ['showLiveBubble', 'bubbleStyleLevel'],
  entrances: ['showEntrance', 'arrivalStyleLevel'],
};

/** The responses that the items are read from. */
type Responses = Readonly<Record<'frames' | 'svip' | BoughtSection, JsonMap>>;

/** The user's own frames, bubbles and entrances, and which of them are worn. */
export class OwnedItems extends ServerState<Responses> {
  section: ContentSection;
  saving = false;
  /** The items of the current section. Undefined until they are loaded. */
  items: readonly ContentItem[] | undefined;

  protected override readonly hidesQuietFailures = true;
  private readonly clock = new ServerClock();
  private readonly owner: string | undefined;
  private readonly timer: ReturnType<typeof setInterval>;
  private readonly unsubscribe: () => void;
  private disposed = false;

  constructor(
    private readonly session: SessionController,
    section: ContentSection = 'frames',
    /** Called after every attempt to put an item on. */
    private readonly onChanged: () => void = () => {},
  ) {
    super(session.api, connectionFailure('Não foi possível carregar. Tente novamente.'));
    this.section = section === 'badges' ? 'frames' : section;
    this.owner = session.owner;
    const refresh = () => {
      if (appLifecycle.state === 'resumed') void this.load({ quiet: true });
    };
    this.timer = setInterval(refresh, refreshInterval);
    // Refreshes when the user returns to the app, because they may have changed something in another tab.
    this.unsubscribe = appLifecycle.subscribe(refresh);
    void this.load();
  }

  /** False once the session that created this object has ended. */
  private get isOurs(): boolean {
    return this.owner !== undefined && this.session.owner === this.owner;
  }

  private get isCurrent(): boolean {
    return this.isOurs && !this.disposed;
  }

  choose(section: ContentSection): void {
    if (section === 'badges' || section === this.section) return;
    this.section = section;
    this.notify();
  }

  override async load(options?: LoadOptions): Promise<void> {
    if (!this.saving && !this.loading && this.isOurs) await super.load(options);
  }

  override accept(responses: Responses): void {
    this.clock.sync(responses.svip.serverTime);
    super.accept(responses);
  }

  async wear({ choice }: ContentItem): Promise<void> {
    if (this.saving || this.loading || !this.isOurs) return;
    const showOutcome = outcomeSnackBar(this.api, this);
    this.saving = true;
    this.failure = undefined;
    this.notify();
    try {
      if (choice.kind === 'frame') await this.wearFrame(choice.id);
      else if (choice.kind === 'bought') await this.wearBought(choice.section, choice.id);
      else await this.saveSvip(choice.changes);
    } catch {
      const failure = connectionFailure('Não foi possível aplicar. Atualize e tente novamente.');
      if (this.isCurrent) this.failure = failure;
      showOutcome(failure.message);
    }
    // Runs even if the panel was closed meanwhile, because other pages show these items too.
    if (this.isOurs) OutfitCache.invalidate();
    if (!this.isCurrent) return;
    this.saving = false;
    this.notify();
    this.onChanged();
  }

  override dispose(): void {
    this.disposed = true;
    clearInterval(this.timer);
    this.unsubscribe();
    super.dispose();
  }

  protected async read(): Promise<Responses> {
    const [frames, svip, bubbles, entrances] = await Promise.all([
      this.api.request('GET', '/frames'),
      this.api.request('GET', '/svip'),
      this.api.request('GET', shopPaths.bubbles),
      this.api.request('GET', shopPaths.entrances),
    ]);
    return { frames, svip, bubbles, entrances };
  }

  /** Every error has the same text. */
  protected override fail(): void {
    super.fail(this.unknownFailure);
  }

  protected override notify(): void {
    this.items = this.list();
    super.notify();
  }

  /** Keeps the response to a change. It is shown when the whole change is done. */
  private keep(response: Partial<Responses>): void {
    if (this.value && this.isCurrent) this.value = { ...this.value, ...response };
  }

  private async wearFrame(id: string): Promise<void> {
    const path = `/frames/${encodeURIComponent(id)}/equip`;
    this.keep({ frames: await retryOnce(this.api, () => this.api.request('POST', path, { body: {} })) });
    // The membership's frame hides all others, so it is switched off.
    if (!this.isOurs || !this.styles.length || this.preferences.showAvatarFrame === false) return;
    await this.saveSvip({ showAvatarFrame: false });
    if (this.isCurrent) this.keep({ frames: await this.api.request('GET', '/frames') });
  }

  private async wearBought(section: BoughtSection, id: string | null): Promise<void> {
    const path = `${shopPaths[section]}/equipment`;
    this.keep({ [section]: await retryOnce(this.api, () => this.api.request('PUT', path, { body: { id } })) });
  }

  private async saveSvip(changes: JsonMap): Promise<void> {
    const svip = await savePreferences(this.api, changes);
    this.keep({ svip });
    this.clock.sync(svip.serverTime);
    for (const section of ['bubbles', 'entrances'] as const) {
      if (!this.isCurrent || !rivalPreferences[section].some((name) => name in changes)) continue;
      this.keep({ [section]: await this.api.request('GET', shopPaths[section]) });
    }
  }

  private get preferences(): JsonMap {
    return jsonMap(this.value?.svip.preferences);
  }

  /** The styles of the membership's levels that haven't expired. */
  private get styles(): Array<{ level: number; json: JsonMap }> {
    const svip = this.value?.svip;
    if (svip?.enabled !== true || jsonInt(svip.activeLevel) <= 0) return [];
    const now = this.clock.now ?? Date.now();
    return jsonList(svip.styles)
      .map((style) => ({ level: jsonInt(jsonMap(style).level), json: jsonMap(style) }))
      .filter(({ level, json }) => level >= 1 && level <= 10 && (readInstant(json.expiresAt) ?? 0) > now);
  }

  private list(): readonly ContentItem[] | undefined {
    const { section, value, styles, preferences } = this;
    if (!value || section === 'gifts') return undefined;
    const listed = (response: JsonMap) => jsonList(response.items).filter(isJsonMap);
    return listContent(section, {
      frames: listed(value.frames).map((frame) => new AvatarFrame(frame)),
      shop: { bubbles: listed(value.bubbles), entrances: listed(value.entrances) },
      styles,
      preferences,
      equippedLevel: jsonInt(value.svip.equippedLevel),
    });
  }
}
