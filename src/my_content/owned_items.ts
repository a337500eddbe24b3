import type { OrvikApi } from '../data/api.ts';
import { readInstant } from '../data/instant.ts';
import { isJsonMap, type JsonMap, jsonInt, jsonList, jsonMap } from '../data/json.ts';
import { retryOnce } from '../data/retry.ts';
import { ServerClock } from '../data/server_clock.ts';
import { tr } from '../i18n/locale.ts';
import { AvatarFrame } from '../people/avatar_frame.ts';
import { FrameAvatars } from '../people/frame_avatars.ts';
import { outcomeSnackBar } from '../session/outcome_snack_bar.ts';
import type { SessionController } from '../session/session_controller.ts';
import { savePreferences } from '../svip/save_preferences.ts';
import { appLifecycle } from '../toolkit/app_lifecycle.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';
import { type BoughtSection, type ContentItem, type ContentSection, listContent } from './items_and_end_dates.ts';

const refreshTime = 30_000;

const shopPaths: Readonly<Record<BoughtSection, string>> = { bubbles: '/bubbles', entrances: '/entries' };

/** Preferences of the membership that take off bought items of the same section. */
const rivalPreferences: Readonly<Record<BoughtSection, readonly string[]>> = {
  bubbles: ['showLiveBubble', 'bubbleStyleLevel'],
  entrances: ['showEntrance', 'arrivalStyleLevel'],
};

/** The user's own frames, bubbles and entrances, and which of them are worn. */
export class OwnedItems extends Notifier {
  section: ContentSection;
  loading = false;
  saving = false;
  error: string | undefined;
  /** The items of the current section. Undefined until they are loaded. */
  items: readonly ContentItem[] | undefined;

  private frames: JsonMap | undefined;
  private svip: JsonMap | undefined;
  private readonly shop: Partial<Record<BoughtSection, JsonMap>> = {};
  private readonly clock = new ServerClock();
  private readonly runs = new StaleGuard();
  private readonly owner: string | undefined;
  private readonly timer: ReturnType<typeof setInterval>;
  private readonly stopFollowing: () => void;

  constructor(
    private readonly session: SessionController,
    section: ContentSection = 'frames',
    /** Called after every attempt to put an item on. */
    private readonly onChanged: () => void = () => {},
  ) {
    super();
    this.section = section === 'badges' ? 'frames' : section;
    this.owner = session.owner;
    const refresh = () => {
      if (appLifecycle.state === 'resumed') void this.load({ quiet: true });
    };
    this.timer = setInterval(refresh, refreshTime);
    // Refreshes when the user returns to the app, because they may have changed something in another tab.
    this.stopFollowing = appLifecycle.addListener(refresh);
    void this.load();
  }

  private get api(): OrvikApi {
    return this.session.api;
  }

  /** False once the session that created this object has ended. */
  private get isOurs(): boolean {
    return this.owner !== undefined && this.session.owner === this.owner;
  }

  choose(section: ContentSection): void {
    if (section === 'badges' || section === this.section) return;
    this.section = section;
    this.changed();
  }

  /** `quiet` leaves an old error in place and shows no new one. */
  async load({ quiet = false } = {}): Promise<void> {
    if (this.saving || this.loading || !this.isOurs) return;
    const current = this.begin();
    this.loading = true;
    if (!quiet) this.error = undefined;
    this.changed();
    try {
      const [frames, svip, bubbles, entrances] = await Promise.all([
        this.api.request('GET', '/frames'),
        this.api.request('GET', '/svip'),
        this.api.request('GET', shopPaths.bubbles),
        this.api.request('GET', shopPaths.entrances),
      ]);
      if (!current()) return;
      this.frames = frames;
      this.acceptSvip(svip);
      Object.assign(this.shop, { bubbles, entrances });
      this.error = undefined;
    } catch {
      if (current() && !quiet) this.error = tr('Não foi possível carregar. Tente novamente.');
    }
    if (!current()) return;
    this.loading = false;
    this.changed();
  }

  async wear({ choice }: ContentItem): Promise<void> {
    if (this.saving || this.loading || !this.isOurs) return;
    const current = this.begin();
    const tell = outcomeSnackBar(this.api, this);
    this.saving = true;
    this.error = undefined;
    this.changed();
    try {
      if (choice.kind === 'frame') await this.wearFrame(choice.id, current);
      else if (choice.kind === 'bought') await this.wearBought(choice.section, choice.id, current);
      else await this.saveSvip(choice.changes, current);
    } catch {
      const failure = tr('Não foi possível aplicar. Atualize e tente novamente.');
      if (current()) this.error = failure;
      tell(failure);
    }
    // Also when the panel was closed meanwhile, because other pages show these items too.
    if (this.isOurs) FrameAvatars.invalidate();
    if (!current()) return;
    this.saving = false;
    this.changed();
    this.onChanged();
  }

  dispose(): void {
    this.runs.end();
    clearInterval(this.timer);
    this.stopFollowing();
    this.clearListeners();
  }

  private begin(): () => boolean {
    const isLatest = this.runs.begin();
    return () => isLatest() && this.isOurs;
  }

  private async wearFrame(id: string, current: () => boolean): Promise<void> {
    const path = `/frames/${encodeURIComponent(id)}/equip`;
    const frames = await retryOnce(this.api, () => this.api.request('POST', path, { body: {} }));
    if (!this.isOurs) return;
    if (current()) this.frames = frames;
    // The membership's frame hides all others, so it is switched off.
    if (!this.styles.length || this.preferences.showAvatarFrame === false) return;
    await this.saveSvip({ showAvatarFrame: false }, current);
    const freed = current() && (await this.api.request('GET', '/frames'));
    if (freed && current()) this.frames = freed;
  }

  private async wearBought(section: BoughtSection, id: string | null, current: () => boolean): Promise<void> {
    const path = `${shopPaths[section]}/equipment`;
    const answer = await retryOnce(this.api, () => this.api.request('PUT', path, { body: { id } }));
    if (current()) this.shop[section] = answer;
  }

  private async saveSvip(changes: JsonMap, current: () => boolean): Promise<void> {
    const svip = await savePreferences(this.api, changes);
    if (!current()) return;
    this.acceptSvip(svip);
    for (const section of ['bubbles', 'entrances'] as const) {
      if (!rivalPreferences[section].some((name) => name in changes)) continue;
      const answer = await this.api.request('GET', shopPaths[section]);
      if (current()) this.shop[section] = answer;
    }
  }

  private acceptSvip(answer: JsonMap): void {
    this.svip = answer;
    this.clock.sync(answer.serverTime);
  }

  private get preferences(): JsonMap {
    return jsonMap(this.svip?.preferences);
  }

  /** The styles of the membership's levels that haven't expired. */
  private get styles(): Array<{ level: number; json: JsonMap }> {
    const { svip } = this;
    if (svip?.enabled !== true || jsonInt(svip.activeLevel) <= 0) return [];
    const now = this.clock.now ?? Date.now();
    return jsonList(svip.styles)
      .map((style) => ({ level: jsonInt(jsonMap(style).level), json: jsonMap(style) }))
      .filter(({ level, json }) => level >= 1 && level <= 10 && (readInstant(json.expiresAt) ?? 0) > now);
  }

  private changed(): void {
    const { section, frames, svip, shop, styles, preferences } = this;
    const sold = (answer: JsonMap | undefined) => jsonList(answer?.items).filter(isJsonMap);
    this.items =
      frames && svip && section !== 'gifts'
        ? listContent(section, {
            frames: jsonList(frames.items)
              .filter(isJsonMap)
              .map((frame) => new AvatarFrame(frame)),
            shop: { bubbles: sold(shop.bubbles), entrances: sold(shop.entrances) },
            styles,
            preferences,
            equippedLevel: jsonInt(svip.equippedLevel),
          })
        : undefined;
    this.notify();
  }
}
