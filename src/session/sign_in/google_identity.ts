/** Returns the ID token of a Google account. Tests use their own implementation. */
export interface GoogleIdentity {
  initialize(clientId: string | undefined): Promise<void>;
  signOut(): Promise<void>;
  /** Returns the ID token of the account that the user chooses. */
  authenticate(): Promise<string>;
}

export class GoogleSignInError extends Error {
  override name = 'GoogleSignInError';

  constructor(readonly code: 'canceled' | 'unavailable') {
    super(code);
  }
}

interface PromptMoment {
  isSkippedMoment(): boolean;
  isDismissedMoment(): boolean;
  getDismissedReason(): string;
}

interface GoogleAccountsId {
  initialize(options: {
    client_id: string;
    callback: (response: { credential?: string }) => void;
    auto_select: boolean;
    itp_support: boolean;
  }): void;
  prompt(listener: (moment: PromptMoment) => void): void;
  cancel(): void;
  disableAutoSelect(): void;
}

const scriptAddress = 'https://accounts.google.com/gsi/client';
const scriptTimeout = 15_000;
/** If a prompt ends sooner than this, the browser has refused to show it. */
const minPromptTime = 700;

/** Uses Google's own script, which is loaded on first use. */
export class BrowserGoogleIdentity implements GoogleIdentity {
  private accounts: GoogleAccountsId | undefined;
  private received: (token: string | undefined) => void = () => {};

  async initialize(clientId: string | undefined): Promise<void> {
    if (!clientId) throw new GoogleSignInError('unavailable');
    await loadScript();
    const accounts = (window as { google?: { accounts?: { id?: GoogleAccountsId } } }).google?.accounts?.id;
    if (!accounts) throw new GoogleSignInError('unavailable');
    accounts.initialize({
      client_id: clientId,
      callback: (response) => this.received(response.credential),
      auto_select: false,
      itp_support: true,
    });
    this.accounts = accounts;
  }

  async signOut(): Promise<void> {
    this.accounts?.disableAutoSelect();
  }

  authenticate(): Promise<string> {
    return new Promise((resolve, reject) => {
      const { accounts } = this;
      if (!accounts) return reject(new GoogleSignInError('unavailable'));
      const askedAt = performance.now();
      this.received = (token) => (token ? resolve(token) : reject(new GoogleSignInError('unavailable')));
      accounts.prompt((moment) => {
        // The browser reports the same when the user cancels and when it refuses to show the prompt. Only the time
        // tells them apart.
        if (moment.isSkippedMoment()) {
          const seen = performance.now() - askedAt > minPromptTime;
          reject(new GoogleSignInError(seen ? 'canceled' : 'unavailable'));
        } else if (moment.isDismissedMoment() && moment.getDismissedReason() !== 'credential_returned') {
          reject(new GoogleSignInError('canceled'));
        }
      });
    });
  }
}

function loadScript(): Promise<void> {
  return new Promise((resolve, reject) => {
    const script = document.createElement('script');
    const fail = () => {
      script.remove();
      reject(new GoogleSignInError('unavailable'));
    };
    const timer = setTimeout(fail, scriptTimeout);
    script.src = scriptAddress;
    script.async = true;
    script.onload = () => {
      clearTimeout(timer);
      resolve();
    };
    script.onerror = () => {
      clearTimeout(timer);
      fail();
    };
    document.head.append(script);
  });
}
