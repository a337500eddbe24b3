import { ApiError, PathPattern } from '../http/router.ts';

export interface Fault {
  delay?: number;
  /** Whether the connection breaks before the request takes effect, or after it but before the response. */
  drop?: 'before' | 'after';
  refusal?: ApiError;
  /** Sent with status 200 instead of JSON, to simulate an invalid response. */
  raw?: string;
}

interface PlannedFault extends Fault {
  method?: string;
  pattern: PathPattern;
  times: number;
}

/** Faults that tests have planned. Each applies to the next matching requests, as many times as planned. */
export class Faults {
  private planned: PlannedFault[] = [];

  plan({ path, method, times }: Record<string, unknown>, fault: Fault): void {
    if (typeof path !== 'string') {
      throw new ApiError(422, 'INVALID_FIELD', 'Name the path, such as "/lives/:id/join", without /api/v1.');
    }
    this.planned.push({
      ...fault,
      method: typeof method === 'string' ? method.toUpperCase() : undefined,
      pattern: new PathPattern(path),
      times: typeof times === 'number' ? times : 1,
    });
  }

  clear(): void {
    this.planned = [];
  }

  /** Returns the fault for this request. Several planned faults are combined. */
  take(method: string, path: string): Fault {
    const hits = this.planned.filter(
      (fault) => (fault.method === undefined || fault.method === method) && fault.pattern.match(path),
    );
    for (const hit of hits) hit.times -= 1;
    this.planned = this.planned.filter((fault) => fault.times > 0);
    return Object.assign({}, ...hits.map(({ delay, drop, refusal, raw }) => defined({ delay, drop, refusal, raw })));
  }
}

function defined(fault: Fault): Fault {
  return Object.fromEntries(Object.entries(fault).filter(([, value]) => value !== undefined));
}
