import { Chats } from '../chat/chats.ts';
import type { Service } from '../service.ts';
import { CallMedia } from './call_media.ts';
import { CallPushes } from './call_pushes.ts';
import { addCallRoutes } from './call_routes.ts';
import { Calls } from './calls.ts';
import { simulateCallees } from './sample_callees.ts';

/** Sets up voice and video calls. */
export function setUpCalls(service: Service): void {
  const calls = service.provide(new Calls(service.get(Chats)));
  const media = new CallMedia(calls);
  const pushes = new CallPushes(calls);
  simulateCallees(calls, media);
  addCallRoutes(calls, media, pushes);
}
