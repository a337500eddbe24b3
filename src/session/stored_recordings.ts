import { randomUuid } from '../data/uuid.ts';
import { deviceDatabase } from '../device/device_database.ts';
import { logFailure } from '../toolkit/step_log.ts';

/** One whose draft went with its tab is forgotten after a day. */
const longestStay = 24 * 60 * 60 * 1000;

/** Begins the name of every recording; the time at which it was kept follows. */
const prefix = 'recording:';
const nameAt = (time: number) => prefix + new Date(time).toISOString();

/** Keeps on the device what is too large for a draft. The draft holds the name, which is there at once. */
export function saveRecording(recording: Uint8Array): string {
  const name = `${nameAt(Date.now())}:${randomUuid()}`;
  const old = IDBKeyRange.bound(prefix, nameAt(Date.now() - longestStay));
  // At once, so that whoever reads or forgets it next finds it.
  const steps = [deviceDatabase.delete('device', old), deviceDatabase.put('device', name, recording)];
  void Promise.all(steps).catch(logFailure('recording: not kept'));
  return name;
}

export async function loadRecording(name: string): Promise<Uint8Array<ArrayBuffer> | undefined> {
  const recording = await deviceDatabase.get('device', name).catch(logFailure('recording: not read'));
  return recording instanceof Uint8Array ? (recording as Uint8Array<ArrayBuffer>) : undefined;
}

export function deleteRecording(name: string): void {
  void deviceDatabase.delete('device', name).catch(logFailure('recording: not forgotten'));
}

export function deleteAllRecordings(): void {
  const all = IDBKeyRange.bound(prefix, `${prefix}\uffff`);
  void deviceDatabase.delete('device', all).catch(logFailure('recordings: not forgotten'));
}
