import { afterAll, expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import type { JsonMap } from '../data/json.ts';
import { memoryStore } from '../testing/memory_store.ts';
import { startPushWorker } from './firebase_messaging.ts';
import { FcmPushGateway, type PushMessaging } from './push_gateway.ts';
import { pushInstallationId } from './push_installation.ts';

const news = {
  schema: 'orvik.push.v1',
  route: 'notifications',
  notificationId: '0e6b1f0c-2f58-4b52-9f43-6a3d8f1c2b7a',
};

afterAll(async () => {
  await (await navigator.serviceWorker.getRegistration('/'))?.unregister();
});

/** The part of the DevTools protocol that delivers a push without a messaging service. */
interface ServiceWorkerTools {
  send(method: string, parameters?: object): Promise<unknown>;
  on(
    event: string,
    listener: (event: { registrations: Array<{ registrationId: string; scopeURL: string }> }) => void,
  ): void;
}

test('the service worker passes a push to the app while it is visible', async () => {
  const received: JsonMap[] = [];
  new FcmPushGateway().messages.listen((data) => received.push(data));
  const { scope } = await startPushWorker();

  const tools = cdp() as unknown as ServiceWorkerTools;
  // The first command opens the connection. A listener that is added before belongs to a different one.
  await tools.send('ServiceWorker.disable');
  const registrationId = await new Promise<string>((resolve) => {
    tools.on('ServiceWorker.workerRegistrationUpdated', ({ registrations }) => {
      const own = registrations.find(({ scopeURL }) => scopeURL === scope);
      if (own) resolve(own.registrationId);
    });
    void tools.send('ServiceWorker.enable');
  });
  const origin = new URL(scope).origin;
  await tools.send('ServiceWorker.deliverPushMessage', {
    origin,
    registrationId,
    data: JSON.stringify({ data: news }),
  });
  await expect.poll(() => received).toEqual([news]);
});

test('initializing fails for another Firebase project, and after the gateway was disabled', async () => {
  const messaging: PushMessaging = { projectId: 'orvik', appId: '1:1:web:1', token: async () => 'token' };
  const gateway = new FcmPushGateway(async () => messaging);
  const firebase = { projectId: 'orvik', appId: '1:1:web:1' };
  for (const other of [undefined, { ...firebase, appId: '2' }, { ...firebase, projectId: 'another' }]) {
    await expect(gateway.initialize({ firebase: other })).rejects.toThrow('PUSH_CONFIGURATION_MISMATCH');
    await expect(gateway.token()).rejects.toThrow();
  }
  const joining = gateway.initialize({ firebase });
  await gateway.disable();
  await expect(joining).rejects.toThrow('PUSH_CLOSED');
  await gateway.initialize({ firebase });
  expect(await gateway.token()).toBe('token');
});

test('a device keeps its installation id, and a malformed one is replaced', async () => {
  const store = memoryStore({ 'orvik.push.installation.v1': 'A0000000-0000-1000-8000-000000000000' });
  const read = () => pushInstallationId(store);
  const [first, second] = await Promise.all([read(), read()]);
  expect(first).toMatch(/^[0-9a-f-]{14}4[0-9a-f-]{21}$/);
  expect([second, await read()]).toEqual([first, first]);
});
