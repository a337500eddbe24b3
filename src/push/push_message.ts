import type { JsonMap } from '../data/json.ts';
import { isUuid } from '../data/uuid.ts';

/** The data of a push about a notification. */
export interface OrvikPush extends JsonMap {
  notificationId: string;
}

export function isOrvikPush(data: JsonMap): data is OrvikPush {
  const { schema, route, notificationId } = data;
  return schema === 'orvik.push.v1' && route === 'notifications' && isUuid(notificationId);
}

/** Whether a push is about a call. `CallNotifications` reads its other fields. */
export function isCallPush(data: JsonMap): boolean {
  return data.schema === 'orvik.call.v1';
}
