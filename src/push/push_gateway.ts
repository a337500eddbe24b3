import { isJsonMap, type JsonMap, jsonMap } from '../data/json.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';

export type PushPermission = 'allowed' | 'denied' | 'unknown';

export interface PushEvents<T> {
  listen(listener: (value: T) => void): () => void;
}

/** What `PushController` uses of the messaging service. */
export interface PushGateway {
  /** Connects to the Firebase project that the back-end names. Must be called before everything except listening. */
  initialize(options: JsonMap): Promise<void>;
  /** Returns the permission for notifications. With `request`, the browser asks the user. */
  permission(request: boolean): Promise<PushPermission>;
  token(): Promise<string | undefined>;
  readonly tokenChanges: PushEvents<void>;
  /** The data of pushes that arrive while the app is visible. */
  readonly messages: PushEvents<JsonMap>;
  /** The data of pushes that the user taps while the app is running. */
  readonly opened: PushEvents<JsonMap>;
  disable(): Promise<void>;
}

/** The Firebase project of this build. */
export interface PushMessaging {
  readonly projectId: string | undefined;
  readonly appId: string | undefined;
  token(): Promise<string>;
}

const permissions: Record<NotificationPermission, PushPermission> = {
  granted: 'allowed',
  denied: 'denied',
  default: 'unknown',
};

/** Firebase Cloud Messaging. Its package is loaded with the first `initialize`. */
export class FcmPushGateway implements PushGateway {
  readonly tokenChanges = workerEvents<void>('token');
  readonly messages = workerEvents<JsonMap>('message');
  readonly opened = workerEvents<JsonMap>('opened');

  private messaging: PushMessaging | undefined;
  private readonly work = new StaleGuard();

  constructor(private readonly load: () => Promise<PushMessaging> = loadMessaging) {}

  async initialize(options: JsonMap): Promise<void> {
    const isCurrent = this.work.begin();
    const messaging = await this.load();
    if (!isCurrent()) throw new Error('PUSH_CLOSED');
    const { projectId, appId } = jsonMap(options.firebase);
    if (projectId === undefined || projectId !== messaging.projectId || appId !== messaging.appId) {
      throw new Error('PUSH_CONFIGURATION_MISMATCH');
    }
    this.messaging = messaging;
  }

  async permission(request: boolean): Promise<PushPermission> {
    this.requireMessaging();
    return permissions[request ? await Notification.requestPermission() : Notification.permission];
  }

  async token(): Promise<string | undefined> {
    return this.requireMessaging().token();
  }

  async disable(): Promise<void> {
    this.work.end();
    this.messaging = undefined;
  }

  private requireMessaging(): PushMessaging {
    if (!this.messaging) throw new Error('PUSH_CLOSED');
    return this.messaging;
  }
}

async function loadMessaging(): Promise<PushMessaging> {
  const { FirebaseMessaging } = await import('./firebase_messaging.ts');
  return new FirebaseMessaging();
}

/** Events that the service worker (public/push-worker.js) sends to the app. */
function workerEvents<T>(kind: string): PushEvents<T> {
  return {
    listen(listener) {
      const hear = ({ data: message }: MessageEvent) => {
        if (isJsonMap(message) && message.orvikPush === kind) listener(message.data as T);
      };
      // Undefined on pages without HTTPS.
      const worker: ServiceWorkerContainer | undefined = navigator.serviceWorker;
      worker?.addEventListener('message', hear);
      return () => worker?.removeEventListener('message', hear);
    },
  };
}
