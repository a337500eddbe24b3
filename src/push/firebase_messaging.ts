import { type FirebaseApp, getApps, initializeApp } from '@firebase/app';
import { getMessaging, getToken } from '@firebase/messaging';
import { tr } from '../i18n/locale.ts';
import type { PushMessaging } from './push_gateway.ts';
import { pushCertificateKey, pushProject } from './push_settings.ts';

// Imported only when pushes are switched on: few builds need the Firebase package for them.

/** Firebase Cloud Messaging for the project of this build. */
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

/** The worker can't translate: it is told what to say about a push that brings no text of its own. */
export async function startPushWorker(): Promise<ServiceWorkerRegistration> {
  const text = encodeURIComponent(tr('Você tem uma nova notificação.'));
  await navigator.serviceWorker.register(`/push-worker.js?text=${text}`);
  // Only an active worker can subscribe.
  return navigator.serviceWorker.ready;
}
