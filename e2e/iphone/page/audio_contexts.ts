/*
 * Replaces the page's `AudioContext` with one that starts and stops by Safari's rules. It keeps a
 * set of all contexts and a map of the nodes connected to the loudspeaker; the exported functions
 * use these to interrupt contexts for a phone call or in the background, and later to end the
 * interruption. Ending it doesn't restart the sound: the page must call `resume()` itself.
 */
import { isCapturing } from './captured_tracks.ts';
import { isTouched } from './touches.ts';

/** The nodes that are connected to the loudspeaker. */
const audible = new Map<AudioNode, BaseAudioContext>();
/**
 * Must be read before the prototype is patched, or the replacements below would call themselves
 * forever.
 */
const { connect, disconnect } = AudioNode.prototype as {
  connect: (...values: unknown[]) => AudioNode;
  disconnect: (...values: unknown[]) => void;
};
Object.assign(AudioNode.prototype, {
  connect(this: AudioNode, ...values: unknown[]) {
    // Only a direct connection to the destination counts; a node that feeds another node isn't
    // recorded.
    if (values[0] instanceof AudioDestinationNode) audible.set(this, this.context);
    return connect.apply(this, values);
  },
  disconnect(this: AudioNode, ...values: unknown[]) {
    if (values.length === 0 || values[0] instanceof AudioDestinationNode) audible.delete(this);
    disconnect.apply(this, values);
  },
});

/**
 * The page can change `type`, which decides whether its sound survives in the background.
 */
const audioSession = Object.assign(new EventTarget(), { type: 'auto', state: 'active' });
Object.defineProperty(navigator, 'audioSession', { value: audioSession });

/**
 * Contexts are never removed from here; closed ones are skipped when an interruption comes.
 */
const contexts = new Set<SafariAudioContext>();

class SafariAudioContext extends AudioContext {
  /**
   * Once true, it stays true, so a single touch or capture is enough for the life of the context.
   */
  #mayStart = isTouched() || isCapturing();
  #isInterrupted = false;

  constructor(options?: AudioContextOptions) {
    super(options);
    contexts.add(this);
    if (!this.#mayStart) void super.suspend();
  }

  override get state(): AudioContextState {
    // Hides the real state, which is 'suspended' during an interruption. A closed context still
    // reports 'closed'.
    return this.#isInterrupted && super.state !== 'closed' ? 'interrupted' : super.state;
  }

  override async resume(): Promise<void> {
    this.#mayStart ||= isTouched() || isCapturing();
    // This promise never settles. A call made too early stays pending even after a touch or the
    // end of the interruption, so the page has to call again.
    if (!this.#mayStart || this.#isInterrupted) await new Promise(() => {});
    return super.resume();
  }

  interrupt(): void {
    if (super.state === 'closed') return;
    this.#isInterrupted = true;
    void super.suspend();
  }

  /** The context is suspended now. Safari leaves it to the page to resume it. */
  endInterruption(): void {
    if (!this.#isInterrupted) return;
    this.#isInterrupted = false;
    // The real state remains 'suspended', so the browser sends no event of its own.
    this.dispatchEvent(new Event('statechange'));
  }
}
window.AudioContext = SafariAudioContext;

export function interruptForPhoneCall(): void {
  for (const context of contexts) context.interrupt();
}

export function interruptForBackground(): void {
  // With these types, the sound continues in the background. With 'auto', contexts that reach the
  // loudspeaker are interrupted.
  if (['playback', 'play-and-record'].includes(audioSession.type)) return;
  const heard = new Set(audible.values());
  for (const context of contexts) if (heard.has(context)) context.interrupt();
}

export function endInterruptions(): void {
  for (const context of contexts) context.endInterruption();
}
