import { day } from '../../contract/durations.ts';
import { randomUuid } from '../data/uuid.ts';
import { deviceDatabase } from '../device/device_database.ts';
import { logFailure } from '../toolkit/step_log.ts';

/** Recordings are deleted after this time, in case their draft was lost with its tab. */
const maxAge = day;

/** The prefix of every key. The creation time follows, so that old recordings can be found by range. */
const prefix = 'recording:';
const nameAt = (time: number) => prefix + new Date(time).toISOString();

/** Stores a recording that is too large for a draft. Returns its key at once, which the draft keeps. */
export function saveRecording(recording: Uint8Array): string {
  const name = `${nameAt(Date.now())}:${randomUuid()}`;
  const old = IDBKeyRange.bound(prefix, nameAt(Date.now() - maxAge));
  // Starts both requests now, so that a later read or delete comes after them.
  const steps = [deviceDatabase.delete('device', old), deviceDatabase.put('device', name, recording)];
  void Promise.all(steps).catch(logFailure('recording: not stored'));
  return name;
}

export async function loadRecording(name: string): Promise<Uint8Array<ArrayBuffer> | undefined> {
  const recording = await deviceDatabase.get('device', name).catch(logFailure('recording: not loaded'));
  return recording instanceof Uint8Array ? (recording as Uint8Array<ArrayBuffer>) : undefined;
}

export function deleteRecording(name: string): void {
  void deviceDatabase.delete('device', name).catch(logFailure('recording: not deleted'));
}

export function deleteAllRecordings(): void {
  const all = IDBKeyRange.bound(prefix, `${prefix}\uffff`);
  void deviceDatabase.delete('device', all).catch(logFailure('recordings: not deleted'));
}
