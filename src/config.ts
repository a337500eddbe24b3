/** What is fixed when the app is built. */
export const OrvikConfig = {
  /** Scheme, host and port of the back-end, without a slash at the end. */
  get apiBase(): string {
    return readApiBase(import.meta.env.VITE_ORVIK_API_BASE, location.origin);
  },

  /** The agencies' web site; by default it lies beside the back-end. */
  get agencyPortal(): URL {
    const configured = String(import.meta.env.VITE_ORVIK_AGENCY_PORTAL ?? '').trim();
    return new URL(configured || `${OrvikConfig.apiBase}/agency/`);
  },
};

/** Without a configured address the back-end is where the app was served from. */
export function readApiBase(configured: string | undefined, servedFrom: string): string {
  const address = (configured ?? '').trim().replace(/\/+$/, '');
  return address || servedFrom;
}
