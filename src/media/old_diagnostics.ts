import { minute } from '../../contract/durations.ts';
import { readInstant } from '../data/instant.ts';
import { isJsonMap } from '../data/json.ts';
import { PrivateFile } from '../device/private_file.ts';
import { appLifecycle } from '../toolkit/app_lifecycle.ts';
import { SerialQueue } from '../toolkit/serial_queue.ts';
import { logFailure } from '../toolkit/step_log.ts';

/** Diagnostic files that a test tool may have left on the device. The app writes none, but deletes them. */
const paths = ['orvik-media-diagnostics.ndjson', 'orvik-media-qa/diagnostics.ndjson'];

const maxFileSize = 512 * 1024;
const maxRetention = 15 * minute;
const withTimeZone = /(Z|[+-]\d{2}:?\d{2})$/i;

/** Deletes one file, unless its first line asks to keep it for a few more minutes. */
export class MediaDiagnosticFileStore {
  private readonly file: PrivateFile;
  private readonly unfinished: PrivateFile;
  private readonly steps = new SerialQueue();
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(path: string) {
    this.file = new PrivateFile(path);
    this.unfinished = new PrivateFile(`${path}.pending`);
  }

  /** Never rejects. After an error, the next call tries again. */
  reconcile(): Promise<void> {
    return this.steps.run(() => this.apply()).catch(logFailure('old diagnostics: not removed'));
  }

  private async apply(): Promise<void> {
    await this.unfinished.delete();
    clearTimeout(this.timer);
    const content = await this.file.read();
    if (!content) return;
    const expiry = content.size <= maxFileSize ? retentionEnd(await content.text()) : undefined;
    const remaining = expiry === undefined ? 0 : expiry - Date.now();
    if (remaining > 0 && remaining <= maxRetention) {
      this.timer = setTimeout(() => void this.reconcile(), remaining);
    } else {
      await this.file.delete();
    }
  }
}

/** The timestamp until which the file's first line asks to keep it. */
function retentionEnd(text: string): number | undefined {
  try {
    const header: unknown = JSON.parse(text.split('\n', 1)[0]!);
    if (!isJsonMap(header) || header.schema !== 1 || header.kind !== 'retention') return undefined;
    const { expiresAtUtc } = header;
    return typeof expiresAtUtc === 'string' && withTimeZone.test(expiresAtUtc) ? readInstant(expiresAtUtc) : undefined;
  } catch {
    return undefined;
  }
}

const stores = paths.map((path) => new MediaDiagnosticFileStore(path));
let isFollowing = false;

async function purgeMediaDiagnosticFile(): Promise<void> {
  await Promise.all(stores.map((store) => store.reconcile()));
}

/** Deletes the files now and whenever the app returns to the foreground. */
export async function initializeMediaDiagnosticRetention(): Promise<void> {
  if (!isFollowing) {
    isFollowing = true;
    appLifecycle.subscribe(() => {
      if (appLifecycle.state === 'resumed') void purgeMediaDiagnosticFile();
    });
  }
  await purgeMediaDiagnosticFile();
}
