// Receives pushes, also while the app is closed. The browser loads this file as it stands, so it imports nothing.
// Registered by src/push/firebase_messaging.ts; src/push/push_gateway.ts hears what it tells the app's windows.

const uuid = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;
const textOfItsOwn = new URL(self.location.href).searchParams.get('text') ?? '';

self.addEventListener('install', () => self.skipWaiting());
self.addEventListener('push', (event) => event.waitUntil(receive(event.data)));
self.addEventListener('pushsubscriptionchange', (event) => event.waitUntil(tell('token')));
self.addEventListener('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(open(event.notification.data));
});

/** Somebody who is looking at the app hears of it there; a notification is for everybody else. */
async function receive(message) {
  const { data, notification } = read(message);
  const isSeen = (client) => client.visibilityState === 'visible';
  if (await tell('message', data, isSeen)) return;
  const isAboutNotification =
    data?.schema === 'orvik.push.v1' && data.route === 'notifications' && uuid.test(data.notificationId);
  if (!isAboutNotification) return;
  await self.registration.showNotification(notification?.title || 'Orvik Live', {
    body: notification?.body || textOfItsOwn,
    icon: '/assets/orvik/icon-192.png',
    tag: data.notificationId,
    data,
  });
}

async function open(data) {
  const [client] = await windows();
  if (!client) return self.clients.openWindow('/notificacoes');
  client.postMessage({ orvikPush: 'opened', data });
  await client.focus();
}

function read(message) {
  try {
    return message?.json() ?? {};
  } catch {
    return {};
  }
}

/** Tells whether anybody was there to hear it. */
async function tell(kind, data, isMeant = () => true) {
  const clients = (await windows()).filter(isMeant);
  for (const client of clients) client.postMessage({ orvikPush: kind, data });
  return clients.length > 0;
}

/** Pages of the same address that don't belong to the app. */
const foreign = /^\/(portal|checkout|agency)(\/|$)/;

/** The app's windows, the one used last first. */
async function windows() {
  const all = await self.clients.matchAll({ type: 'window', includeUncontrolled: true });
  return all.filter(({ url }) => !foreign.test(new URL(url).pathname));
}
