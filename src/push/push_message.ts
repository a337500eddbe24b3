import type { JsonMap } from '../data/json.ts';

const uuid = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

/** The data of a push about one of the person's notifications. */
export interface OrvikPush extends JsonMap {
  notificationId: string;
}

export function isOrvikPush(data: JsonMap): data is OrvikPush {
  const { schema, route, notificationId } = data;
  return (
    schema === 'orvik.push.v1' &&
    route === 'notifications' &&
    typeof notificationId === 'string' &&
    uuid.test(notificationId)
  );
}

/** A push about a call; `CallNotifications` reads the rest of it. */
export function isCallPush(data: JsonMap): boolean {
  return data.schema === 'orvik.call.v1';
}
