/*
 * Lets signed-in users list their notifications and mark one as read, and lets a development hook
 * send one to a named user. The list itself lives in `notifications`; the code here only filters
 * it for display and turns a failed lookup into a 404.
 */
import { personNamed } from '../dev_hooks/general_hooks.ts';
import { ApiError } from '../http/router.ts';
import type { Service } from '../service.ts';
import type { NotificationDetails } from './notification_list.ts';

export function addNotificationRoutes(service: Service): void {
  const { router, people, notifications, dev } = service;

  router.on('GET', '/notifications', ({ person }) => ({
    // Without those about deleted users.
    notifications: notifications.of(person.id).filter(({ about }) => !about || people.find(about)),
  }));

  router.on('POST', '/notifications/:id/read', ({ person, params }) => {
    // The search covers only the user's own list, so the id of somebody else's notification gets
    // the same 404 as an unknown one.
    if (notifications.markRead(person.id, params.id!)) return {};
    throw new ApiError(404, 'NOTIFICATION_NOT_FOUND', 'Esta notificação não existe mais.');
  });

  dev.on(
    'POST',
    '/dev/notification',
    'sends a user a notification: {person, type, title?, body?, data?}',
    ({ body }) => {
      // `person` only selects the recipient and is split off so that it isn't stored. The other
      // fields, also `about` or `createdAt`, are passed on as they came.
      const { person, ...details } = body;
      return {
        notification: notifications.add(personNamed(service, person).id, details as unknown as NotificationDetails),
      };
    },
  );
}
