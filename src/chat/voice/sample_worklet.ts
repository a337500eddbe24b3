/// <reference lib="webworker" />
/** Runs in the audio thread. Sends the microphone's sound as 16-bit samples, in chunks of a tenth of a second. */

// TypeScript's library has no types for the worklet scope.
declare class AudioWorkletProcessor {
  readonly port: MessagePort;
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void;

const chunkLength = 2_400;

class SampleProcessor extends AudioWorkletProcessor {
  private chunk = new Int16Array(chunkLength);
  private filled = 0;

  process([input]: Float32Array[][]): boolean {
    for (const sample of input?.[0] ?? []) {
      const value = Math.max(-1, Math.min(1, sample));
      this.chunk[this.filled++] = value < 0 ? value * 0x8000 : value * 0x7fff;
      if (this.filled < chunkLength) continue;
      this.port.postMessage(this.chunk.buffer, [this.chunk.buffer]);
      this.chunk = new Int16Array(chunkLength);
      this.filled = 0;
    }
    return true;
  }
}

registerProcessor('orvik-samples', SampleProcessor);
