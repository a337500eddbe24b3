export class TimeoutError extends Error {
  override name = 'TimeoutError';
}

/** Gives up waiting when the limit passes. The work itself goes on; what it brings later is dropped. */
export function withTimeout<T>(work: Promise<T>, milliseconds: number): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new TimeoutError(`No answer in ${milliseconds} ms`)), milliseconds);
    work.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
