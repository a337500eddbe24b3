import { afterEach, expect, test } from 'vitest';
import { NativeRtcAudioSessions } from './native_audio_sessions.ts';
import { PhoneSoundChannel } from './phone_sound_channel.ts';

afterEach(() => {
  window.orvikHost = undefined;
});

function recorded() {
  const steps: string[] = [];
  const device = {
    failing: '',
    step(name: string) {
      steps.push(name);
      return device.failing === name ? Promise.reject(new Error(name)) : Promise.resolve();
    },
    configure: () => device.step('configure'),
    setSpeaker: (on: boolean) => device.step(on ? 'speaker' : 'earpiece'),
    stop: () => device.step('stop'),
  };
  return { steps, device, sessions: new NativeRtcAudioSessions(device) };
}

test('a call chooses loudspeaker or earpiece, and rooms choose again after it', async () => {
  const { steps, sessions } = recorded();
  const room = await sessions.acquire();
  const call = await sessions.acquire({ priority: 10, speaker: false });
  const laterRoom = await sessions.acquire();
  expect(steps).toEqual(['configure', 'speaker', 'earpiece', 'earpiece']);
  steps.length = 0;
  await call.setSpeaker(true);
  await call.release();
  await laterRoom.release({ nativeSessionChanged: true });
  expect(steps).toEqual(['speaker', 'speaker', 'configure', 'speaker']);
  steps.length = 0;
  await Promise.all([room.release(), room.release(), room.setSpeaker(false), sessions.reconcile()]);
  expect(steps).toEqual(['stop']);
});

test('an error reaches only the caller of the failed step', async () => {
  const { steps, device, sessions } = recorded();
  device.failing = 'configure';
  const refused = sessions.acquire();
  const behind = refused.catch(() => sessions.acquire());
  await expect(refused).rejects.toThrow('configure');
  await expect(behind).rejects.toThrow('configure');
  expect(steps).toEqual(['configure', 'stop', 'configure', 'stop']);
  device.failing = '';
  steps.length = 0;
  const lease = await sessions.acquire();
  device.failing = 'stop';
  await lease.release();
  expect(steps).toEqual(['configure', 'speaker', 'stop']);
});

test.each([
  ['steers the session', true, ['configure', 'setSpeakerphone false', 'setSpeakerphone true', 'stop']],
  ['leaves it to the browser', false, ['configure', 'stop']],
])('a native app that %s', async (_name, steers, steps) => {
  const asked: string[] = [];
  window.orvikHost = {
    invoke: async (channel, method, { enabled }) => {
      if (channel === 'orvik/audio_session') asked.push(enabled === undefined ? method : `${method} ${enabled}`);
      if (!steers) throw Object.assign(new Error(), { code: 'unimplemented' });
    },
  };
  const sessions = new NativeRtcAudioSessions(new PhoneSoundChannel());
  const call = await sessions.acquire({ speaker: false });
  expect(sessions.routesSound).toBe(steers);
  await call.setSpeaker(true);
  await call.release();
  expect(asked).toEqual(steps);
});
