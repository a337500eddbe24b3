import type { JsonMap } from '../../data/json.ts';
import { deviceChannel } from '../../device/device_channel.ts';

interface BindingKey {
  bindingId: string;
  generation: string;
}

/** The methods of a native app on the channel "orvik/calls", with their arguments. */
interface CallPluginMethods {
  /** Must be called first. */
  initialize: Record<string, never>;
  /** Whether the native app rings for this registration. */
  isCurrentBinding: BindingKey;
  setBinding: BindingKey & { voipEnabled: boolean };
  clearBinding: BindingKey & { voipEnabled?: boolean };
  /** The token for call pushes, on devices that have a separate one. */
  voipToken: Record<string, never>;
  /** Whether the device may still ring for the call of this push. */
  observe: { event: JsonMap };
  presentIncoming: { event: JsonMap; displayName: string; video: boolean; serverTime: unknown };
  /** Reports that the call of this push was answered or has ended. */
  applyState: { event: JsonMap };
  /** Returns what the user has pressed on call notifications. */
  takeActions: Record<string, never>;
  ackAction: { nonce: string; success: boolean };
  /** Shows the running call and keeps the app awake for it. Returns whether it is shown. */
  startActive: BindingKey & { callId: string; displayName: string; video: boolean; outgoing: boolean };
  touchActive: { callId: string };
  stopActive: { callId: string };
}

export class CallPlugin {
  private readonly channel = deviceChannel('orvik/calls');

  invoke<M extends keyof CallPluginMethods>(
    method: M,
    args: CallPluginMethods[M],
    timeLimit?: number,
  ): Promise<unknown> {
    return this.channel.invoke(method, { ...args }, timeLimit);
  }

  /** Each event has a `type`. */
  listen(listener: (event: JsonMap) => void): () => void {
    return this.channel.listen(({ method, args }) => {
      if (method === 'event') listener(args);
    });
  }
}
