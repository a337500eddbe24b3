/*
 * Wraps the browser's own functions and constructors so that whatever is still open can be listed
 * with the place in the code that created it. Timers and listeners have an entry that is deleted
 * when they end, while connections, sockets, sounds, tracks and workers stay in a list and are
 * asked for their state when it is read. The result crosses from the page to the test through a
 * function on window, which openResources calls.
 */
import type { Page } from 'playwright-core';

declare global {
  interface Window {
    unreleasedResources(): Record<Resource, string[]>;
  }
}

/** Resources that a page must release. */
type Resource = 'timers' | 'listeners' | 'connections' | 'sockets' | 'tracks' | 'sounds' | 'workers';

/**
 * Runs in the page before the app. Records where in the code timers, connections and other resources were created,
 * until they are closed.
 */
export function watchOpenResources(): void {
  const origin = () => new Error().stack?.split('\n').slice(3, 7).join('\n') ?? '';
  const timers = new Map<unknown, string>();
  const listeners = new Map<string, string>();
  // Entries are never taken out, and isOpen holds on to its object, so a closed one costs some
  // memory until the page goes away.
  const objects: { kind: Resource; from: string; isOpen: () => boolean }[] = [];

  const watchTimer = (set: 'setTimeout' | 'setInterval' | 'requestAnimationFrame', clear: keyof Window) => {
    const begin = window[set] as (run: (...values: unknown[]) => void, ...rest: unknown[]) => unknown;
    const end = window[clear] as (id: unknown) => void;
    const watched = (run: (...values: unknown[]) => void, ...rest: unknown[]) => {
      const id = begin(
        (...values) => {
          // A timeout or frame is over once it runs, but an interval goes on until it is cleared.
          // The entry is deleted first, so a callback that throws leaves none behind.
          if (set !== 'setInterval') timers.delete(id);
          run(...values);
        },
        ...rest,
      );
      timers.set(id, origin());
      return id;
    };
    const cleared = (id: unknown) => {
      timers.delete(id);
      end(id);
    };
    Object.assign(window, { [set]: watched, [clear]: cleared });
  };
  watchTimer('setTimeout', 'clearTimeout');
  watchTimer('setInterval', 'clearInterval');
  watchTimer('requestAnimationFrame', 'cancelAnimationFrame');

  // Listeners on elements are removed with the page. Those on these targets stay.
  const lasting = (target: EventTarget) =>
    [window, document, visualViewport, navigator.mediaDevices].includes(target as never) ||
    target instanceof MediaQueryList;
  // Gives objects a number when they are first seen, so that their identity can be part of a text
  // key. The weak map doesn't keep them alive.
  const names = new WeakMap<object, number>();
  let lastName = 0;
  const nameOf = (object: object) => {
    if (!names.has(object)) names.set(object, ++lastName);
    return names.get(object);
  };
  const { addEventListener: add, removeEventListener: remove } = EventTarget.prototype;
  type Listening = [type: string, listener: EventListener | null, options?: AddEventListenerOptions | boolean];
  // Browsers tell listeners apart by target, type, function and capture, and so does this key.
  // Adding the same one twice gives one entry, and { capture: true } matches a plain true. If
  // window is object 1 and the function object 2, a capturing resize listener becomes '1 resize 2
  // true'.
  const keyOf = (target: EventTarget, [type, listener, options]: Listening) => {
    const capture = typeof options === 'object' ? options.capture === true : options === true;
    return `${nameOf(target)} ${type} ${nameOf(listener!)} ${capture}`;
  };
  EventTarget.prototype.addEventListener = function (this: EventTarget | undefined, ...listening: Listening) {
    // A bare addEventListener() call has no this in strict code and means the window.
    const target = this ?? window;
    const [type, listener, options] = listening;
    add.call(target, ...listening);
    if (!listener || !lasting(target)) return;
    const { signal, once } = typeof options === 'object' ? options : {};
    // The browser adds no listener for a signal that is already aborted, so there is nothing to
    // record.
    if (signal?.aborted) return;
    const key = keyOf(target, listening);
    listeners.set(key, `${type}\n${origin()}`);
    // A listener can also end through its signal or after its first event, without
    // removeEventListener. Both are watched with the original add, because the replaced one would
    // record these helpers as listeners of the app.
    const forget = () => listeners.delete(key);
    if (signal) add.call(signal, 'abort', forget);
    if (once) add.call(target, type, forget, { once });
  };
  EventTarget.prototype.removeEventListener = function (this: EventTarget | undefined, ...listening: Listening) {
    const target = this ?? window;
    if (listening[1] && lasting(target)) listeners.delete(keyOf(target, listening));
    remove.call(target, ...listening);
  };

  const watchObjects = <T extends object>(
    name: 'RTCPeerConnection' | 'WebSocket' | 'AudioContext' | 'Worker',
    kind: Resource,
    isOpen: (object: T) => boolean,
  ) => {
    // A proxy keeps static members such as WebSocket.CLOSING and checks with instanceof working,
    // and passing on newTarget does the same for subclasses.
    Object.assign(window, {
      [name]: new Proxy(window[name], {
        construct(Original, values, newTarget) {
          const object = Reflect.construct(Original, values, newTarget) as T;
          objects.push({ kind, from: origin(), isOpen: () => isOpen(object) });
          return object;
        },
      }),
    });
  };
  watchObjects<RTCPeerConnection>('RTCPeerConnection', 'connections', (peer) => peer.signalingState !== 'closed');
  // The chat socket stays open while the user is signed in.
  const isOfPage = (socket: WebSocket) => !socket.url.includes('/chat/');
  // States below CLOSING are connecting and open, so a socket counts as released as soon as its
  // closing begins.
  watchObjects<WebSocket>('WebSocket', 'sockets', (it) => it.readyState < WebSocket.CLOSING && isOfPage(it));
  watchObjects<AudioContext>('AudioContext', 'sounds', (context) => context.state !== 'closed');
  // A worker has no property that tells whether it was terminated, so this is noted when terminate
  // is called.
  const ended = new WeakSet<Worker>();
  const { terminate } = Worker.prototype;
  Worker.prototype.terminate = function () {
    ended.add(this);
    terminate.call(this);
  };
  watchObjects<Worker>('Worker', 'workers', (worker) => !ended.has(worker));
  const { getUserMedia } = MediaDevices.prototype;
  MediaDevices.prototype.getUserMedia = async function (...wishes) {
    // Taken before the await, because afterwards the caller would no longer be at the expected
    // place in the stack.
    const from = origin();
    const stream = await getUserMedia.apply(this, wishes);
    for (const track of stream.getTracks()) {
      objects.push({ kind: 'tracks', from, isOpen: () => track.readyState === 'live' });
    }
    return stream;
  };

  window.unreleasedResources = () => {
    const open = (kind: Resource) =>
      objects.flatMap((object) => (object.kind === kind && object.isOpen() ? object.from : []));
    return {
      timers: [...timers.values()],
      listeners: [...listeners.values()],
      connections: open('connections'),
      sockets: open('sockets'),
      tracks: open('tracks'),
      sounds: open('sounds'),
      workers: open('workers'),
    };
  };
}

/**
 * Needs a page in which watchOpenResources has run. A kind with nothing open comes back as an
 * empty list.
 */
export function openResources(page: Page): Promise<Record<Resource, string[]>> {
  return page.evaluate(() => window.unreleasedResources());
}
