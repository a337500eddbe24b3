import { simulatedPersonIndex } from '../chat/sample_replies.ts';
import { Lives } from '../lives/lives.ts';
import { ClipPlayer } from '../lives/relay/clip_player.ts';
import { loadClip } from '../lives/sample_lives.ts';
import { type CallMedia, callStream } from './call_media.ts';
import type { Calls, ChatCall } from './calls.ts';

/** The sample people who accept calls, by number, with the clip that they send. */
const clips: Record<number, string> = { 1: 'study_corner', 4: 'music_stage', 6: 'living_room' };
const timeToAnswer = 3_500;
const timeToRefuse = 7_000;
const reportInterval = 10_000;

/** Simulates called sample people: some accept, some refuse, and most don't answer. */
export function simulateCallees(calls: Calls, media: CallMedia): void {
  const { service } = calls;
  const playing = new Map<ChatCall, () => void>();

  function answer(call: ChatCall, clip: string): void {
    const stream = callStream(call, call.callee);
    playing.set(call, service.get(Lives).relay.play(stream, new ClipPlayer(() => loadClip(clip))));
    calls.accept(call);
    media.markSending(call, call.callee);
  }

  calls.changed.subscribe((call) => {
    if (call.status === 'ended') {
      playing.get(call)?.();
      playing.delete(call);
    }
    const person =
      call.status === 'ringing' && service.audience ? simulatedPersonIndex(service, call.callee) : undefined;
    if (person === undefined) return;
    const clip = clips[person];
    service.clock.after(clip ? timeToAnswer : timeToRefuse, () => {
      if (call.status !== 'ringing' || simulatedPersonIndex(service, call.callee) === undefined) return;
      if (clip) answer(call, clip);
      // A few refuse, and the others don't answer.
      else if (person % 4 === 0) calls.hangUp(call, call.callee);
    });
  });

  service.clock.every(reportInterval, () => {
    for (const call of playing.keys()) calls.recordHeartbeat(call, call.callee);
  });
}
