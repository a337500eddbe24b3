import { type OpenCall, type ResponseBody, Router } from '../http/router.ts';

interface HookDescription {
  method: string;
  path: string;
  about: string;
}

/** The test hooks. `GET /dev` lists them with their descriptions. */
export class DevHooks {
  readonly router = new Router();
  private readonly descriptions: HookDescription[] = [];

  constructor() {
    this.on('GET', '/dev', 'lists these hooks', () => ({ hooks: this.descriptions }));
  }

  on(
    method: string,
    path: string,
    about: string,
    handle: (call: OpenCall) => ResponseBody | Promise<ResponseBody>,
  ): void {
    this.descriptions.push({ method, path, about });
    this.router.open(method, path, handle);
  }
}
