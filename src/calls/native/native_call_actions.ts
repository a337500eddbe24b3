import type { ChatController } from '../../chat/chat_controller.ts';
import { type JsonMap, jsonMap, jsonText } from '../../data/json.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { RecentIds } from '../../toolkit/recent_ids.ts';
import { logStep } from '../../toolkit/step_log.ts';
import type { ChatCallController } from '../call_controller.ts';
import type { CallDevice } from '../call_media_owner.ts';
import type { ChatCall } from '../chat_call.ts';
import { invites } from './call_push_check.ts';
import { type CallPushEvent, readCallPush } from './call_push_event.ts';
import type { NativeCallNotifications } from './native_call_notifications.ts';

/** Carries out what the user presses on call notifications, and shows the running call there. */
export class NativeCallActions implements CallDevice {
  shownId: string | undefined;

  private readonly endedIds = new RecentIds(16);
  /** Dedupes actions, since the device may deliver one several times. */
  private readonly takenNonces = new RecentIds(64);
  private disposed = false;
  private readonly cleanups: Array<() => void>;

  constructor(
    private readonly chat: ChatController,
    private readonly calls: ChatCallController,
    private readonly notifications: NativeCallNotifications,
  ) {
    const takeAwake = () => {
      if (!appLifecycle.isSuspended) void this.takeActions();
    };
    this.cleanups = [
      notifications.listen((event) => this.handleEvent(event)),
      chat.subscribe(takeAwake),
      appLifecycle.subscribe(takeAwake),
    ];
    queueMicrotask(takeAwake);
  }

  hasEnded(id: string): boolean {
    return this.endedIds.has(id);
  }

  async show(call: ChatCall, isCurrent: () => boolean): Promise<void> {
    if (this.shownId === call.id || appLifecycle.isSuspended) return;
    const { userId } = this.calls;
    const isShown = await this.notifications.startActive({
      callId: call.id,
      displayName: call.other(userId).displayName,
      outgoing: call.caller.id === userId,
      video: call.video,
    });
    if (!isShown) return;
    if (isCurrent() && !appLifecycle.isSuspended) this.shownId = call.id;
    else await this.notifications.stopActive(call.id);
  }

  touch(): void {
    if (this.shownId !== undefined) void this.notifications.touchActive(this.shownId);
  }

  hide(): void {
    const { shownId } = this;
    this.shownId = undefined;
    if (shownId !== undefined) void this.notifications.stopActive(shownId);
  }

  dispose(): void {
    this.disposed = true;
    for (const end of this.cleanups) end();
  }

  private handleEvent({ type, callId }: JsonMap): void {
    if (type === 'action') void this.takeActions();
    else if (type === 'refresh') void this.calls.refresh();
    else if (type === 'ended' && this.shownId !== undefined && callId === this.shownId) void this.calls.end();
  }

  /** Runs may overlap: while the first one is still connecting an answered call, the user can already hang up. */
  private async takeActions(): Promise<void> {
    const { owner } = this.chat.session;
    if (this.disposed || this.calls.userId === undefined || !this.chat.loaded) return;
    const isCurrent = () => !this.disposed && this.chat.session.owner === owner;
    for (const action of await this.notifications.takeActions()) {
      if (!isCurrent()) return;
      const { nonce } = action;
      // The device delivers the answer again when the app is awake.
      if (action.action === 'accept' && appLifecycle.isSuspended) continue;
      if (typeof nonce !== 'string' || !this.takenNonces.add(nonce)) continue;
      await this.notifications.ackAction(nonce, await this.carryOut(action, isCurrent));
    }
  }

  private async carryOut(action: JsonMap, isCurrent: () => boolean): Promise<boolean> {
    const event = readCallPush(action.event);
    try {
      switch (action.action) {
        case 'accept':
          return event !== undefined && (await this.accept(event, isCurrent));
        case 'reject':
        case 'end':
          return await this.hangUp(action, event?.callId ?? jsonText(action.callId), isCurrent);
        default:
          return false;
      }
    } catch (error) {
      logStep('call notifications: action failed', error);
      return false;
    }
  }

  private async hangUp(action: JsonMap, id: string | undefined, isCurrent: () => boolean): Promise<boolean> {
    const reason = action.action === 'reject' ? 'rejected' : 'ended';
    // End the call here before the request, so that it is silent at once even without a network.
    if (reason === 'ended' && this.shownId !== undefined && id === this.shownId) this.endHere(id, reason);
    const isDone = await this.notifications.runAction(action);
    if (!isDone || id === undefined || !isCurrent()) return isDone;
    this.endedIds.add(id);
    this.endHere(id, reason);
    return true;
  }

  private endHere(id: string, reason: string): void {
    const { call } = this.calls;
    if (call?.id === id && !call.isEnded) this.calls.endHere(reason);
  }

  private async accept(event: CallPushEvent, isCurrent: () => boolean): Promise<boolean> {
    const { calls, notifications } = this;
    const { callId, eventId } = event;
    if (!(await notifications.owns(event))) return false;
    const path = `/chat/calls/${encodeURIComponent(callId)}/invitation?eventId=${encodeURIComponent(eventId)}`;
    const invitation = await this.chat.api.request('GET', path);
    if (!(await notifications.owns(event)) || !isCurrent() || appLifecycle.isSuspended) return false;
    const call = jsonMap(invitation.call);
    if (!invites(invitation, event) || jsonMap(call.callee).id !== calls.userId) return false;
    if (calls.busy && calls.call?.id !== callId) return false;
    calls.apply(call);
    await calls.accept({ notificationEventId: eventId });
    return isCurrent() && calls.call?.id === callId && calls.call.status === 'active' && !calls.needsResume;
  }
}
