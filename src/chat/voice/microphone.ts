import { connectionFailure } from '../../data/api_failure.ts';
import { withTimeout } from '../../device/timeout.ts';
import { openDevices, stopStream, watchDevice } from '../../media/capture/watch_device.ts';
import { sampleRate } from './recording_length.ts';
import workletAddress from './sample_worklet.ts?worker&url';

const startTimeout = 5_000;

export interface MicrophoneEvents {
  /** 16-bit samples, little-endian. */
  samples(bytes: Uint8Array): void;
  /** The device has ended the recording, for example because the microphone was unplugged. */
  lost(): void;
}

/** A microphone that delivers samples until it is stopped. Tests replace it. */
export interface Microphone {
  start(events: MicrophoneEvents): Promise<void>;
  stop(): Promise<void>;
}

export class BrowserMicrophone implements Microphone {
  private stream: MediaStream | undefined;
  private context: AudioContext | undefined;

  async start(events: MicrophoneEvents): Promise<void> {
    const wishes = { channelCount: 1, autoGainControl: true, echoCancellation: true, noiseSuppression: true };
    const stream = await openDevices({ audio: wishes }).catch((error: DOMException) => {
      if (error.name === 'NotAllowedError') {
        throw connectionFailure('Permita o microfone para gravar uma mensagem.');
      }
      throw error;
    });
    this.stream = stream;
    for (const track of stream.getTracks()) watchDevice(track, () => events.lost());
    const context = new AudioContext({ sampleRate });
    this.context = context;
    await context.audioWorklet.addModule(workletAddress);
    const samples = new AudioWorkletNode(context, 'orvik-samples', { numberOfOutputs: 0 });
    samples.port.onmessage = ({ data }: MessageEvent<ArrayBuffer>) => events.samples(new Uint8Array(data));
    context.createMediaStreamSource(stream).connect(samples);
    await withTimeout(context.resume(), startTimeout).catch(() => {
      // Firefox doesn't start an `AudioContext` without an audio output.
      throw connectionFailure('Para gravar, o navegador precisa de uma saída de som. Conecte fones ou alto-falantes.');
    });
  }

  async stop(): Promise<void> {
    const { stream, context } = this;
    this.stream = undefined;
    this.context = undefined;
    stopStream(stream);
    await context?.close();
  }
}
