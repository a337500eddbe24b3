import { isJsonMap, type JsonMap, jsonMap } from '../data/json.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';

export type PushPermission = 'allowed' | 'denied' | 'unknown';

export interface PushEvents<T> {
  listen(listener: (value: T) => void): () => void;
}

/** The messaging service, as far as the push registration needs it. */
export interface PushGateway {
  /** Joins the messaging project that the back-end's options name. Everything but the events needs this first. */
  initialize(options: JsonMap): Promise<void>;
  /** Reads whether notifications may be shown, or has the browser ask the person. */
  permission(request: boolean): Promise<PushPermission>;
  token(): Promise<string | undefined>;
  readonly tokenChanges: PushEvents<void>;
  /** The data of messages that arrive while the app is in view. */
  readonly messages: PushEvents<JsonMap>;
  /** The data of messages whose notification the person opens while the app runs. */
  readonly opened: PushEvents<JsonMap>;
  /** The data of the message whose notification started the app. */
  initialMessage(): Promise<JsonMap | undefined>;
  disable(): Promise<void>;
}

/** The messaging project of this build. */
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
    const current = this.work.begin();
    const messaging = await this.load();
    if (!current()) throw new Error('PUSH_CLOSED');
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

  /** None: a notification that starts the app opens the address of the page that it leads to. */
  async initialMessage(): Promise<undefined> {
    this.requireMessaging();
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

export function createPushGateway(): PushGateway {
  return new FcmPushGateway();
}

/** What the service worker (public/push-worker.js) tells the app's windows. */
function workerEvents<T>(kind: string): PushEvents<T> {
  return {
    listen(listener) {
      const hear = ({ data: message }: MessageEvent) => {
        if (isJsonMap(message) && message.orvikPush === kind) listener(message.data as T);
      };
      // Missing where the page has no secure connection.
      const worker: ServiceWorkerContainer | undefined = navigator.serviceWorker;
      worker?.addEventListener('message', hear);
      return () => worker?.removeEventListener('message', hear);
    },
  };
}
