import type { ReactNode } from 'react';
import { ApiFailure } from '../../data/api_failure.ts';
import { jsonText } from '../../data/json.ts';
import type { LiveCatalogEntry } from '../../discovery/live_catalog_entry.ts';
import { tr } from '../../i18n/locale.ts';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { askBeforeLeaving } from '../../toolkit/ask_before_leaving.ts';
import type { PageNavigator, StackRoute } from '../../toolkit/navigator.tsx';
import { Notifier } from '../../toolkit/notifier.ts';
import { PopupGroup } from '../../toolkit/popup_group.ts';
import type { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { showOrvikDialog, showOrvikModalBottomSheet } from '../../widgets/modals.tsx';
import { watchRoomVisibility } from '../audio_room/room_visibility.ts';
import { ChatDraft } from '../chat/chat_draft.ts';
import { FestivalsAndChests } from '../gifts/festivals_and_chests.ts';
import type { LiveController } from '../room/live_controller.ts';
import { announceToOtherTabs } from '../room/live_on_air.ts';
import { RoomAnchors } from '../shared/room_anchors.ts';
import type { RoomActions, RoomDialogOptions, RoomPage, RoomSheetOptions } from '../shared/room_page_types.ts';
import { askBeforeEnding, showRestWarning } from './ending_and_rest_dialogs.tsx';
import { showLiveNews } from './live_news.ts';
import { roomActions } from './room_actions.ts';
import { keepScreenOn } from './screen_stays_on.ts';
import { roomSheet } from './sheets/room_sheet.tsx';

/** A wait shorter than this shows no progress indicator. */
const unnoticedWait = 250;

/** The page that was opened last. It closes the one before, so that only one live is heard. */
let latest: LiveRoomPage | undefined;

/** The state of a live's page, from opening until it is closed. */
export class LiveRoomPage extends Notifier implements RoomPage {
  showControls = true;
  isDockOnTop = false;
  leaving = false;
  isCommenting = false;
  waiting = false;
  /** Whether the back-end has refused this viewer access to the live. */
  wasRefused = false;
  readonly actions: RoomActions;
  readonly anchors = new RoomAnchors();
  readonly draft = new ChatDraft();
  readonly giftEvents: FestivalsAndChests;

  private readonly popups: PopupGroup;
  private readonly showOutcome: typeof showSnackBar;
  private readonly cleanups: Array<() => void> = [];
  private wasRunning = true;
  private battleSheets = 0;
  private disposed = false;
  private readonly shownWarnings = new Set<string>();
  private warningOpen = false;

  constructor(
    readonly controller: LiveController,
    private readonly navigator: PageNavigator,
    private readonly route: StackRoute,
    readonly expected?: LiveCatalogEntry,
  ) {
    super();
    this.popups = new PopupGroup(navigator);
    this.showOutcome = outcomeSnackBar(controller.api);
    this.actions = roomActions(this);
    this.giftEvents = new FestivalsAndChests(controller, route);
    this.cleanups.push(
      appLifecycle.subscribe(() => this.followApp()),
      controller.subscribe(() => this.followRoom()),
      keepScreenOn(controller),
      showLiveNews({
        controller,
        route,
        showMessage: this.showOutcome,
        showsInvitations: () => this.battleSheets > 0,
        openBattle: this.actions.openBattle,
      }),
      announceToOtherTabs(controller),
      watchRoomVisibility(route, (visibility) => controller.features.seats.microphone.setVisibility(visibility)),
    );
    // A reload or a closed tab ends the broadcast, so the browser asks first.
    this.cleanups.push(askBeforeLeaving(() => controller.isSentFromHere));
    this.followRoom();
    latest?.closeForOtherLive();
    latest = this;
  }

  private followApp(): void {
    if (appLifecycle.state === 'resumed') void this.controller.sync.refresh({ heartbeat: true });
  }

  private followRoom(): void {
    const { isOpen, isRunning, isHosting, phase } = this.controller;
    if (this.wasRunning && !isRunning) this.popups.closeAll();
    this.wasRunning = isRunning;
    if (!isOpen && !isHosting && phase === 'failed' && !this.leaving && !this.wasRefused) {
      this.wasRefused = true;
      this.notify();
    }
    this.warnTiredHost();
  }

  /** Shows each warning of the back-end once, one at a time. */
  private warnTiredHost(): void {
    const { facts, isHosting, isRunning } = this.controller;
    const { safety } = facts;
    const id = jsonText(safety.warningId);
    if (!isHosting || safety.restWarning !== true || id === undefined || this.warningOpen || !isRunning) return;
    if (this.shownWarnings.has(id)) return;
    this.shownWarnings.add(id);
    this.warningOpen = true;
    void showRestWarning(this, jsonText(safety.message)).finally(() => {
      this.warningOpen = false;
    });
  }

  toggleControls(): void {
    this.showControls = !this.showControls;
    this.notify();
  }

  moveDock(up: boolean): void {
    this.isDockOnTop = up;
    this.notify();
  }

  toggleCommenting(): void {
    this.dismissChatFocus();
    this.isCommenting = !this.isCommenting;
    this.notify();
  }

  async openSheet(render: (route: StackRoute) => ReactNode, options: RoomSheetOptions = {}): Promise<void> {
    if (this.disposed || !(this.controller.isRunning || options.alsoAfterEnd)) return;
    const show = (navigator: PageNavigator) =>
      showOrvikModalBottomSheet(navigator, roomSheet(render, options), {
        maxWidth: 540,
        safeArea: true,
        tall: true,
        pictureFirst: options.pictureFirst,
        label: options.label,
      });
    const { outlastsLive, showsInvitations } = options;
    if (showsInvitations) this.battleSheets++;
    await (outlastsLive ? show(this.navigator) : this.popups.record(show));
    if (showsInvitations) this.battleSheets--;
  }

  async openDialog<T>(
    render: (route: StackRoute) => ReactNode,
    options: RoomDialogOptions = {},
  ): Promise<T | undefined> {
    if (!this.controller.isRunning) return undefined;
    return this.popups.record((navigator) => showOrvikDialog<T>(navigator, render, options));
  }

  notice(error: unknown): void {
    const text = error instanceof ApiFailure ? error.message : tr('Não foi possível concluir. Tente novamente.');
    const { room } = this.controller;
    // On another page, the user wouldn't know which live the text is about.
    this.showOutcome(this.disposed && room ? `${room.host.name}: ${text}` : text);
  }

  dismissChatFocus(): boolean {
    const focused = document.activeElement;
    if (!(focused instanceof HTMLElement) || !focused.closest('[data-live-chat]')) return false;
    focused.blur();
    return true;
  }

  /** Back closes the keyboard first, like everywhere in the app. */
  goBack(): void {
    if (!this.dismissChatFocus()) this.leave();
  }

  leave(): void {
    if (this.leaving) return;
    if (this.controller.leavingEndsLive) void this.askAndEnd();
    else this.close();
  }

  async visit(liveId: string, known?: LiveCatalogEntry): Promise<void> {
    if (this.leaving) return;
    if (this.controller.leavingEndsLive) {
      await this.askAndEnd();
      if (this.controller.phase !== 'ended') return;
    }
    if (this.disposed || this.leaving) return;
    // The new page calls `closeForOtherLive` when it opens, which leaves this live.
    void this.navigator.replace(`/live/${encodeURIComponent(liveId)}`, known, this.route);
  }

  openPage(address: string): void {
    if (!this.disposed) void this.navigator.open(address);
  }

  async showWait(work: Promise<unknown>): Promise<void> {
    const timer = setTimeout(() => this.setWaiting(true), unnoticedWait);
    await work.catch(() => {});
    clearTimeout(timer);
    if (this.waiting) this.setWaiting(false);
  }

  watchPlace(): () => boolean {
    const isSameSession = this.controller.api.watchSession();
    const { top } = this.navigator;
    return () => this.controller.isRunning && isSameSession() && top.isActive && top.isTop;
  }

  private async askAndEnd(): Promise<void> {
    const answer = await askBeforeEnding(this);
    if (this.disposed || this.leaving) return;
    if (answer === 'leave') this.close();
    if (answer !== 'end') return;
    this.setLeaving(true);
    try {
      await this.controller.ending.request();
    } catch (error) {
      this.notice(error);
    }
    this.setLeaving(false);
  }

  /** Closes the page at once and leaves the room in the background. */
  private close(): void {
    this.setLeaving(true);
    void this.controller.close();
    if (!this.route.isActive) return;
    if (this.navigator.canPop) this.route.close();
    else this.navigator.restart([{ name: '/' }]);
  }

  /** Called when another live opens over this one or replaces it. A live that the user hosts goes on. */
  private closeForOtherLive(): void {
    if (!this.leaving && !this.controller.leavingEndsLive) this.close();
  }

  private setWaiting(waiting: boolean): void {
    this.waiting = waiting;
    this.notify();
  }

  private setLeaving(leaving: boolean): void {
    this.leaving = leaving;
    this.notify();
  }

  /** Called when the page is unmounted. */
  dispose(): void {
    this.disposed = true;
    if (latest === this) latest = undefined;
    for (const end of this.cleanups.splice(0)) end();
    this.popups.closeAll();
    this.giftEvents.dispose();
    this.controller.dispose();
    this.clearListeners();
  }
}
