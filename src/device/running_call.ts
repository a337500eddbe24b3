import { ValueNotifier } from '../toolkit/notifier.ts';

/** Whether a call uses the device's audio. Set by `ChatCallController`, because browsers don't report this. */
export const runningCall = new ValueNotifier(false);
