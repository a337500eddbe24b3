import { isJsonMap, type JsonMap, jsonList } from '../../data/json.ts';
import { DeviceTokenStore, normalizeSessionApiBase } from '../../data/token_store.ts';
import { isUuid } from '../../data/uuid.ts';
import type { CallNotifications, PushRegistration } from '../../push/push_calls.ts';
import { EventStream } from '../../toolkit/event_stream.ts';
import { SerialQueue } from '../../toolkit/serial_queue.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import { CallPlugin } from './call_plugin.ts';
import {
  type CallPushContext,
  CallPushContextStore,
  digestOf,
  isSameContext,
  ownsPush,
  readCallPushContext,
} from './call_push_context.ts';
import { type CallPushEvent, positiveInteger } from './call_push_event.ts';
import { type CallPushParts, CallPushProcessor } from './call_push_processor.ts';

/** The registration that was given to the native app. */
interface Binding {
  bindingId: string;
  generation: string;
  voipEnabled?: boolean;
}

export interface ShownCall {
  callId: string;
  /** The other user's name. */
  displayName: string;
  outgoing: boolean;
  video: boolean;
}

const startTimeout = 6_000;

/**
 * Connects to a native app that rings for calls, even while this app is closed, and shows the running call. The native
 * app rings for one registration: that of the session whose token is stored on the device.
 */
export class NativeCallNotifications implements CallNotifications {
  private readonly events = new EventStream<JsonMap>();
  private readonly plugin: CallPlugin;
  private readonly store: CallPushContextStore;
  private readonly tokens: Pick<DeviceTokenStore, 'read'>;
  private readonly pushes: CallPushProcessor;
  private unsubscribe: (() => void) | undefined;
  private initializing: Promise<void> | undefined;
  /** Queues registrations and removals, so that they never overlap. */
  private readonly steps = new SerialQueue();
  /** Makes pending work stale on every registration and sign-out. */
  private readonly changes = new StaleGuard();
  private context: CallPushContext | undefined;
  private binding: Binding | undefined;

  constructor(parts: Partial<CallPushParts> = {}) {
    this.plugin = parts.plugin ?? new CallPlugin();
    this.store = parts.store ?? new CallPushContextStore();
    this.tokens = parts.tokens ?? new DeviceTokenStore();
    this.pushes = new CallPushProcessor({ ...parts, plugin: this.plugin, store: this.store, tokens: this.tokens });
  }

  listen(listener: (event: JsonMap) => void): () => void {
    return this.events.subscribe(listener);
  }

  async registered(registration: PushRegistration): Promise<void> {
    if (normalizeSessionApiBase(registration.api.base) !== normalizeSessionApiBase()) return;
    const isLatest = this.changes.begin();
    await this.steps
      .run(async () => {
        const isCurrent = () => isLatest() && registration.isCurrent();
        if (!isCurrent()) return;
        if (registration.options.enabled !== true) return this.forget();
        try {
          await this.bind(registration, isCurrent);
        } catch (error) {
          logStep('call notifications: registration failed', error);
          if (isLatest()) await this.forget();
        }
      })
      .catch(logFailure('call notifications: removing the registration failed'));
  }

  async clear(): Promise<void> {
    this.changes.end();
    const { binding } = this;
    this.context = undefined;
    this.binding = undefined;
    // Stop the ringing at once, without waiting for the queue.
    if (binding) void this.release(binding);
    await this.steps.run(() => this.forget()).catch(logFailure('call notifications: removing the registration failed'));
  }

  async receive(data: JsonMap): Promise<void> {
    await this.pushes.receive(data);
    this.events.emit({ type: 'refresh' });
  }

  /** Returns what the user has pressed on call notifications. Never rejects. */
  async takeActions(): Promise<JsonMap[]> {
    try {
      await this.initialize();
      return jsonList(await this.plugin.invoke('takeActions', {})).filter(isJsonMap);
    } catch (error) {
      logStep('call notifications: reading actions failed', error);
      return [];
    }
  }

  /** Rejects or ends a call at the back-end. Resolves to whether it succeeded. */
  async runAction(action: JsonMap): Promise<boolean> {
    return (await this.boundContext()) !== undefined && this.pushes.action(action);
  }

  async ackAction(nonce: string, success: boolean): Promise<void> {
    await this.plugin
      .invoke('ackAction', { nonce, success })
      .catch(logFailure('call notifications: acknowledgement failed'));
  }

  /** Whether a push was sent to the user who is signed in now. */
  async owns(event: CallPushEvent): Promise<boolean> {
    try {
      const context = await this.boundContext();
      if (!context || !ownsPush(context, event)) return false;
      const token = await this.tokens.read();
      const isCurrent = token !== undefined && (await this.pushes.isCurrent(context, token));
      return isCurrent && this.context !== undefined && isSameContext(this.context, context);
    } catch {
      return false;
    }
  }

  /**
   * Shows the running call on the device, so that it can go on while the app is paused. Resolves to whether it is
   * shown.
   */
  async startActive(call: ShownCall): Promise<boolean> {
    if (!this.context) return false;
    const { bindingId, generation } = this.context;
    try {
      if ((await this.plugin.invoke('startActive', { ...call, bindingId, generation }, startTimeout)) === true) {
        return true;
      }
    } catch (error) {
      logStep('call notifications: call not shown', error);
    }
    await this.stopActive(call.callId);
    return false;
  }

  async touchActive(callId: string): Promise<void> {
    await this.plugin.invoke('touchActive', { callId }).catch(logFailure('call notifications: heartbeat failed'));
  }

  async stopActive(callId: string): Promise<void> {
    await this.plugin.invoke('stopActive', { callId }).catch(logFailure('call notifications: call not hidden'));
  }

  /**
   * The registration for which the device rings. Answering on the notification starts the app, which registers again,
   * so this waits for the queue.
   */
  private boundContext(): Promise<CallPushContext | undefined> {
    return this.steps.run(async () => {
      await this.initialize();
      return this.context;
    });
  }

  /** Initializes the native app once. After an error, the next call tries again. */
  private initialize(): Promise<void> {
    this.initializing ??= this.join().catch((error) => {
      this.initializing = undefined;
      throw error;
    });
    return this.initializing;
  }

  private async join(): Promise<void> {
    const isCurrent = this.changes.watch();
    this.unsubscribe ??= this.plugin.listen((event) => {
      if (event.type === 'push' && isJsonMap(event.event)) void this.receive(event.event);
      this.events.emit(event);
    });
    await this.plugin.invoke('initialize', {});
    const [kept, token] = await Promise.all([this.store.read(), this.tokens.read()]);
    if (!kept || token === undefined || !isCurrent()) return;
    if (!(await this.pushes.isCurrent(kept, token)) || !isCurrent()) return;
    this.context = kept;
    this.binding = keyOf(kept);
  }

  private async bind(registration: PushRegistration, isCurrent: () => boolean): Promise<void> {
    await this.initialize();
    const { api } = registration;
    const token = await this.tokens.read();
    if (api.deviceIdentity === undefined || token === undefined || !isCurrent()) return;
    const hasOwnPushes = registration.platform === 'ios';
    const response = hasOwnPushes ? await this.registerForCalls(registration, isCurrent) : registration.registration;
    const context = readCallPushContext({
      bindingId: response?.bindingId,
      generation: response?.bindingGeneration,
      apiOrigin: api.base,
      deviceIdentity: api.deviceIdentity,
      tokenDigest: digestOf(token),
    });
    if (!context || !isCurrent()) return;
    const { context: earlier } = this;
    if (earlier && (earlier.bindingId !== context.bindingId || earlier.generation !== context.generation)) {
      await this.forget();
      if (!isCurrent()) return;
    }
    await this.store.write(context);
    if (!isCurrent()) return this.store.delete();
    this.context = context;
    await this.ringFor({ ...keyOf(context), voipEnabled: hasOwnPushes });
    if (!isCurrent()) await this.forget();
  }

  /** Registers the separate token that iOS devices need for call pushes. */
  private async registerForCalls(
    { api, installationId, registration }: PushRegistration,
    isCurrent: () => boolean,
  ): Promise<JsonMap | undefined> {
    const { bindingId } = registration;
    const generation = positiveInteger(registration.bindingGeneration);
    if (!isUuid(bindingId) || generation === undefined) return undefined;
    if (!this.context) {
      await this.ringFor({ bindingId, generation: String(generation), voipEnabled: true });
      if (!isCurrent()) {
        await this.forget();
        return undefined;
      }
    }
    const token = await this.plugin.invoke('voipToken', {});
    if (typeof token !== 'string' || token === '' || !isCurrent()) return undefined;
    return api.request('POST', '/push/devices', {
      body: { installationId, platform: 'ios', provider: 'apns_voip', token, environment: '' },
    });
  }

  private async ringFor(binding: Required<Binding>): Promise<void> {
    this.binding = binding;
    await this.plugin.invoke('setBinding', binding);
  }

  /** Stops the device from ringing and deletes the stored registration. */
  private async forget(): Promise<void> {
    const { binding } = this;
    const context = this.context ?? (await this.store.read());
    this.context = undefined;
    this.binding = undefined;
    if (binding) await this.release(binding);
    if (context) await this.release(keyOf(context));
    await this.store.delete();
  }

  private async release(binding: Binding): Promise<void> {
    await this.plugin
      .invoke('clearBinding', binding)
      .catch(logFailure('call notifications: native app not unregistered'));
  }
}

function keyOf({ bindingId, generation }: CallPushContext): Binding {
  return { bindingId, generation };
}
