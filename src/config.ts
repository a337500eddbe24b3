/** What is fixed when the app is built. */
export const OrvikConfig = {
  /** Scheme, host and port of the back-end, without a slash at the end; where the app was served from unless configured. */
  get apiBase(): string {
    const configured = String(import.meta.env.VITE_ORVIK_API_BASE ?? '').trim();
    return configured.replace(/\/+$/, '') || location.origin;
  },

  /** The agencies' web site; by default it lies beside the back-end. */
  get agencyPortal(): URL {
    const configured = String(import.meta.env.VITE_ORVIK_AGENCY_PORTAL ?? '').trim();
    return new URL(configured || `${OrvikConfig.apiBase}/agency/`);
  },
};
