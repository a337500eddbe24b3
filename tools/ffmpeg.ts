/*
 * Turns one run of ffmpeg into a promise, which rejects if the process can't start or ends with a
 * code other than 0.
 */
import { spawn } from 'node:child_process';

/** Runs ffmpeg with `input` and returns its standard output. */
export function ffmpeg(args: readonly string[], input: Uint8Array = new Uint8Array()): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    const child = spawn('ffmpeg', ['-loglevel', 'error', '-y', ...args], { stdio: ['pipe', 'pipe', 'inherit'] });
    const chunks: Buffer[] = [];
    child.stdout.on('data', (chunk) => chunks.push(chunk));
    child.on('error', reject);
    // `close` comes after the output has ended, so no chunk is missing. `exit` could come earlier.
    child.on('close', (code) =>
      code === 0 ? resolve(Buffer.concat(chunks)) : reject(new Error(`ffmpeg ended with ${code}`)),
    );
    child.stdin.end(input);
  });
}
