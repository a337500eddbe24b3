/** Settings that are fixed at build time. */
export const OrvikConfig = {
  /** Scheme, host and port of the back-end, without a trailing slash. Defaults to the address that served the app. */
  get apiBase(): string {
    const configured = String(import.meta.env.VITE_ORVIK_API_BASE ?? '').trim();
    return configured.replace(/\/+$/, '') || location.origin;
  },

  /** The web portal for agencies. Defaults to a path on the back-end. */
  get agencyPortal(): URL {
    const configured = String(import.meta.env.VITE_ORVIK_AGENCY_PORTAL ?? '').trim();
    return new URL(configured || `${OrvikConfig.apiBase}/agency/`);
  },
};
