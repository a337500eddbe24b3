import { type JsonMap, jsonMap, jsonText } from '../../data/json.ts';
import type { DeviceTokenStore } from '../../data/token_store.ts';
import { isUuid } from '../../data/uuid.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import type { CallPlugin } from './call_plugin.ts';
import { invites } from './call_push_check.ts';
import {
  type CallPushContext,
  type CallPushContextStore,
  digestOf,
  isSameContext,
  ownsPush,
} from './call_push_context.ts';
import { type CallPushEvent, callPushJson, readCallPush } from './call_push_event.ts';
import { callPushRequest } from './call_push_request.ts';

const maxNameLength = 120;
// biome-ignore lint/suspicious/noControlCharactersInRegex: removed from names
const controlCharacters = /[\u0000-\u001f]/g;

export interface CallPushParts {
  plugin: CallPlugin;
  store: CallPushContextStore;
  tokens: Pick<DeviceTokenStore, 'read'>;
  request?: typeof callPushRequest;
}

/**
 * Decides whether the device rings for a push, and sends the user's choice to the back-end. It has no state of its own:
 * after every wait it reads the registration again, so that a sign-out stops it.
 */
export class CallPushProcessor {
  constructor(private readonly parts: CallPushParts) {}

  /** Never rejects. If something fails, the device doesn't ring. */
  async receive(data: JsonMap): Promise<void> {
    const event = readCallPush(data);
    if (!event) return;
    const work =
      event.state === 'ringing'
        ? this.ring(event)
        : this.parts.plugin.invoke('applyState', { event: callPushJson(event) });
    await work.catch(logFailure('call push: handling failed'));
  }

  /** Rejects or ends a call for the user. Resolves to false if the back-end may not have received it. */
  async action(action: JsonMap): Promise<boolean> {
    const event = readCallPush(action.event);
    const { action: name } = action;
    const callId = event?.callId ?? action.callId;
    const bindingId = event?.bindingId ?? action.bindingId;
    const generation = event?.bindingGeneration ?? jsonText(action.generation);
    if ((name !== 'reject' || !event) && name !== 'end') return false;
    if (!isUuid(callId)) return false;
    try {
      const context = await this.parts.store.read();
      if (!context || context.bindingId !== bindingId || context.generation !== generation) return false;
      const token = await this.parts.tokens.read();
      if (!token || !(await this.isCurrent(context, token))) return false;
      const body = { action: name, ...(name === 'reject' && { notificationEventId: event!.eventId }) };
      await this.request(context, token, 'POST', `/chat/calls/${callId}/action`, body);
      return await this.isCurrent(context, token);
    } catch (error) {
      logStep('call push: action not sent', error);
      return false;
    }
  }

  /** Whether the device still rings for this registration, and its session is still signed in. */
  async isCurrent(context: CallPushContext, token: string): Promise<boolean> {
    const { plugin, store, tokens } = this.parts;
    const [kept, keptToken] = await Promise.all([store.read(), tokens.read()]);
    if (!kept || !isSameContext(kept, context)) return false;
    if (keptToken !== token || digestOf(token) !== context.tokenDigest) return false;
    const { bindingId, generation } = context;
    return (await plugin.invoke('isCurrentBinding', { bindingId, generation })) === true;
  }

  private async ring(event: CallPushEvent): Promise<void> {
    const { plugin, store, tokens } = this.parts;
    const context = await store.read();
    if (!context || !ownsPush(context, event)) return;
    const token = await tokens.read();
    if (!token || !(await this.isCurrent(context, token))) return;
    const push = callPushJson(event);
    if ((await plugin.invoke('observe', { event: push })) !== true) return;
    const path = `/chat/calls/${event.callId}/invitation?eventId=${event.eventId}`;
    const invitation = await this.request(context, token, 'GET', path);
    if (!(await this.isCurrent(context, token)) || !invites(invitation, event)) return;
    const call = jsonMap(invitation.call);
    await plugin.invoke('presentIncoming', {
      event: push,
      displayName: callerName(call),
      video: call.kind === 'video',
      serverTime: invitation.serverTime,
    });
  }

  private get request(): typeof callPushRequest {
    return this.parts.request ?? callPushRequest;
  }
}

function callerName({ caller }: JsonMap): string {
  const { displayName } = jsonMap(caller);
  return typeof displayName === 'string' ? displayName.replace(controlCharacters, '').slice(0, maxNameLength) : 'Orvik';
}
