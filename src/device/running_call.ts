import { ValueNotifier } from '../toolkit/notifier.ts';

/** Whether a call has the device's sound. A browser can't tell by itself: whoever runs the calls says so. */
export const runningCall = new ValueNotifier(false);
