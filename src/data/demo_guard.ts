import type { JsonMap } from './json.ts';
import type { PublicDemo } from './public_demo.ts';

interface DemoState {
  demoOptions: PublicDemo;
  sessionDemo: PublicDemo;
  effectiveDemo: PublicDemo;
}

/**
 * Whether the public demonstration forbids a request. Its accounts are shared, so visitors can't change names, photos,
 * frames or credentials.
 */
export function demoRefuses(demo: DemoState, method: string, path: string, body: JsonMap | undefined): boolean {
  if (!demo.effectiveDemo.enabled || method === 'GET') return false;
  const { auth } = demo.demoOptions;
  if (path === '/auth/profile') return !demo.effectiveDemo.canCompleteProfile;
  if (path === '/auth/register') return !demo.demoOptions.emailRegistrationAvailable;
  if (path === '/auth/social') return !(body?.provider === 'google' && auth.googleEnabled);
  if (path.startsWith('/auth/password/')) return demo.sessionDemo.enabled || !auth.passwordRecoveryEnabled;
  return path.startsWith('/frames/') || path.startsWith('/auth/phone/');
}
