import { readInstant } from '../data/instant.ts';
import { isJsonMap } from '../data/json.ts';
import { PrivateFile } from '../device/private_file.ts';
import { appLifecycle } from '../toolkit/app_lifecycle.ts';
import { logFailure } from '../toolkit/step_log.ts';

/** Records of media trouble that a tool may have left on the device. The app writes none; it sees that none stay. */
const paths = ['orvik-media-diagnostics.ndjson', 'orvik-media-qa/diagnostics.ndjson'];

const largestFile = 512 * 1024;
const longestRetention = 15 * 60_000;
const withTimeZone = /(Z|[+-]\d{2}:?\d{2})$/i;

/** Removes one file, unless its first line keeps it for a few minutes more. */
export class MediaDiagnosticFileStore {
  private readonly file: PrivateFile;
  private readonly unfinished: PrivateFile;
  private tail: Promise<void> = Promise.resolve();
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(path: string) {
    this.file = new PrivateFile(path);
    this.unfinished = new PrivateFile(`${path}.pending`);
  }

  /** Never fails: what can't be read or removed now gets its turn the next time. */
  reconcile(): Promise<void> {
    this.tail = this.tail.then(() => this.apply()).catch(logFailure('old diagnostics: not removed'));
    return this.tail;
  }

  private async apply(): Promise<void> {
    await this.unfinished.delete();
    clearTimeout(this.timer);
    const content = await this.file.read();
    if (!content) return;
    const expiry = content.size <= largestFile ? retentionEnd(await content.text()) : undefined;
    const remaining = expiry === undefined ? 0 : expiry - Date.now();
    if (remaining > 0 && remaining <= longestRetention) {
      this.timer = setTimeout(() => void this.reconcile(), remaining);
    } else {
      await this.file.delete();
    }
  }
}

/** The moment up to which the first line keeps the file. */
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

/** Purges now and whenever the app comes back to the foreground. */
export async function initializeMediaDiagnosticRetention(): Promise<void> {
  if (!isFollowing) {
    isFollowing = true;
    appLifecycle.addListener(() => {
      if (appLifecycle.state === 'resumed') void purgeMediaDiagnosticFile();
    });
  }
  await purgeMediaDiagnosticFile();
}
