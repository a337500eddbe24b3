import type { ChatCallController } from '../../calls/call_controller.ts';
import { runningCall } from '../../device/running_call.ts';
import type { LiveController } from '../room/live_controller.ts';

/**
 * A call may be answered while a live is on its way to its audience, which must not hear it. What only its host sees and
 * hears so far comes back after the call. Gives the function that ends this.
 */
export function giveWayToCalls(calls: ChatCallController, live: LiveController): () => void {
  const { media } = live;
  let comeBack: (() => void) | undefined;
  const endings = [
    calls.registerMediaRelease((video) => {
      const { microphoneEnabled, cameraEnabled } = media;
      comeBack ??= () => {
        if (microphoneEnabled !== media.microphoneEnabled) media.toggleMicrophone();
        if (cameraEnabled !== media.cameraEnabled) media.toggleCamera();
        if (media.sound.gaveWay) media.sound.toggle();
      };
      return media.muteForPrivateCall(video);
    }),
    runningCall.addListener(() => {
      if (runningCall.value) return;
      if (!live.room && !live.publishing.starting) comeBack?.();
      comeBack = undefined;
    }),
  ];
  return () => {
    for (const end of endings) end();
  };
}
