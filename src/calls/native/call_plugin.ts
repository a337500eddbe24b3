import type { JsonMap } from '../../data/json.ts';
import { deviceChannel } from '../../device/device_channel.ts';

interface BindingKey {
  bindingId: string;
  generation: string;
}

/** What a native app does for calls: its methods on the channel "orvik/calls", with their arguments. */
interface CallPluginMethods {
  /** Comes before everything else. */
  initialize: Record<string, never>;
  /** True when the native app rings for this registration. */
  isCurrentBinding: BindingKey;
  setBinding: BindingKey & { voipEnabled: boolean };
  clearBinding: BindingKey & { voipEnabled?: boolean };
  /** The token for pushes about calls, on devices that have one of its own for them. */
  voipToken: Record<string, never>;
  /** True when the device may still ring for the call of this push. */
  observe: { event: JsonMap };
  presentIncoming: { event: JsonMap; displayName: string; video: boolean; serverTime: unknown };
  /** The call of this push was answered or is over. */
  applyState: { event: JsonMap };
  /** The list of what people chose on its notifications. */
  takeActions: Record<string, never>;
  ackAction: { nonce: string; success: boolean };
  /** Shows the running call, and keeps the app awake for it. True when it is shown. */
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

  /** Events with a "type". */
  listen(listener: (event: JsonMap) => void): () => void {
    return this.channel.listen(({ method, args }) => {
      if (method === 'event') listener(args);
    });
  }
}
