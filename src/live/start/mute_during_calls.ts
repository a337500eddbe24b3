import type { ChatCallController } from '../../calls/call_controller.ts';
import { runningCall } from '../../device/running_call.ts';
import { closePausedDevices } from '../../media/capture/watch_device.ts';
import type { LiveController } from '../room/live_controller.ts';

/**
 * Mutes microphone and camera during a call, because a live that is being started must not send the call to its
 * audience. If the live hasn't started by the end of the call, the preview gets them back. Returns the function that
 * stops this.
 */
export function muteDuringCalls(calls: ChatCallController, live: LiveController): () => void {
  const { media } = live;
  let comeBack: (() => void) | undefined;
  const endings = [
    calls.registerMediaRelease((video) => {
      // Otherwise, a device that the user has paused would be switched on after the call.
      closePausedDevices();
      const { microphoneEnabled, cameraEnabled } = media;
      comeBack ??= () => {
        if (microphoneEnabled !== media.microphoneEnabled) media.toggleMicrophone();
        if (cameraEnabled !== media.cameraEnabled) media.toggleCamera();
        if (media.sound.isMutedAutomatically) media.sound.toggle();
      };
      return media.muteForPrivateCall(video);
    }),
    runningCall.subscribe(() => {
      if (runningCall.value) return;
      if (!live.room && !live.publishing.starting) comeBack?.();
      comeBack = undefined;
    }),
  ];
  return () => {
    for (const end of endings) end();
  };
}
