/**
 * Opens a channel to the app's other tabs. Firefox refuses it when the user blocks cookies. Then the channel reaches no
 * other tab.
 */
export function openTabChannel(name: string): BroadcastChannel | MessagePort {
  try {
    return new BroadcastChannel(name);
  } catch {
    return new MessageChannel().port1;
  }
}
