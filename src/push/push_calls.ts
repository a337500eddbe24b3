import type { OrvikApi } from '../data/api.ts';
import type { JsonMap } from '../data/json.ts';

/** A device that the back-end has just registered, or registered earlier. */
export interface PushRegistration {
  api: OrvikApi;
  /** The back-end's options for pushes about calls. */
  options: JsonMap;
  isCurrent: () => boolean;
  installationId: string;
  platform: string;
  /** The back-end's answer to the registration. */
  registration: JsonMap;
}

/** What the push registration needs of whoever rings when a call comes in. */
export interface CallNotifications {
  /** Forgets for whom this device rings. Never fails. */
  clear(): Promise<void>;
  /** Learns for whom this device rings. Never fails. */
  registered(registration: PushRegistration): Promise<void>;
  /** Takes the data of a push about a call. */
  receive(data: JsonMap): Promise<void>;
  /** Events with a "type"; "token" says that the device has a new messaging token. */
  listen(listener: (event: JsonMap) => void): () => void;
}

/** For a build in which calls don't ring by push. */
export const noCallNotifications: CallNotifications = {
  clear: async () => {},
  registered: async () => {},
  receive: async () => {},
  listen: () => () => {},
};
