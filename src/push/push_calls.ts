import type { OrvikApi } from '../data/api.ts';
import type { JsonMap } from '../data/json.ts';

/** The push registration of this device. */
export interface PushRegistration {
  api: OrvikApi;
  /** The back-end's settings for call pushes. */
  options: JsonMap;
  isCurrent: () => boolean;
  installationId: string;
  platform: string;
  /** The back-end's response to the registration. */
  registration: JsonMap;
}

/** What `PushController` uses of `NativeCallNotifications`, which is in a layer above. */
export interface CallNotifications {
  /** Removes the registration for call pushes. Never rejects. */
  clear(): Promise<void>;
  /** Takes over a new registration. Never rejects. */
  registered(registration: PushRegistration): Promise<void>;
  /** Handles a push about a call. */
  receive(data: JsonMap): Promise<void>;
  /** Each event has a `type`. The type "token" means that the device has a new messaging token. */
  listen(listener: (event: JsonMap) => void): () => void;
}

/** Used in builds without call pushes. */
export const noCallNotifications: CallNotifications = {
  clear: async () => {},
  registered: async () => {},
  receive: async () => {},
  listen: () => () => {},
};
