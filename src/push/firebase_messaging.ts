import { type FirebaseApp, getApps, initializeApp } from '@firebase/app';
import { getMessaging, getToken } from '@firebase/messaging';
import { tr } from '../i18n/locale.ts';
import type { PushMessaging } from './push_gateway.ts';
import { pushCertificateKey, pushProject } from './push_settings.ts';

// Import this file only when pushes are enabled: it loads the Firebase package.

/** Firebase Cloud Messaging with the settings of this build. */
export class FirebaseMessaging implements PushMessaging {
  private readonly app: FirebaseApp =
    getApps().find(({ name }) => name === '[DEFAULT]') ?? initializeApp(pushProject());

  get projectId(): string | undefined {
    return this.app.options.projectId;
  }

  get appId(): string | undefined {
    return this.app.options.appId;
  }

  async token(): Promise<string> {
    return getToken(getMessaging(this.app), {
      vapidKey: pushCertificateKey,
      serviceWorkerRegistration: await startPushWorker(),
    });
  }
}

/** Starts the service worker. It can't translate, so the address contains the text for pushes that have none. */
export async function startPushWorker(): Promise<ServiceWorkerRegistration> {
  const text = encodeURIComponent(tr('Você tem uma nova notificação.'));
  await navigator.serviceWorker.register(`/push-worker.js?text=${text}`);
  // Only an active worker can subscribe.
  return navigator.serviceWorker.ready;
}
