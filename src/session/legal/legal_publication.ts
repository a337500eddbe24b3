import { readDate } from '../../data/instant.ts';
import { isJsonMap, type JsonMap } from '../../data/json.ts';

export type LegalDocumentKind = 'terms' | 'privacy' | 'deletion';

/** The fields about the operator, in the order in which they appear below a document. */
const PARTICULARS = [
  'operatorName',
  'appName',
  'contactEmail',
  'contactAddress',
  'retentionSummary',
  'providerSummary',
] as const;

const MAX_ADDRESS_LENGTH = 4096;
// Requires a host, and refuses user names and backslashes, which browsers read as slashes.
const PLAIN_HTTPS = /^https:\/\/[^/?#@\\\s]+(?:[/?#]|$)/i;

/** Returns the address if it is safe to show and open as a legal document. */
export function safeLegalUrl(value: unknown): string | undefined {
  if (typeof value !== 'string' || value.length > MAX_ADDRESS_LENGTH || !PLAIN_HTTPS.test(value)) return undefined;
  return URL.canParse(value) ? value : undefined;
}

export class LegalDocument {
  readonly mode: 'external' | 'hosted';
  readonly content: string;
  readonly url: string | undefined;

  constructor(json: JsonMap) {
    this.mode = json.mode === 'external' ? 'external' : 'hosted';
    this.content = typeof json.content === 'string' ? json.content : '';
    this.url = safeLegalUrl(json.url);
  }

  get available(): boolean {
    return this.mode === 'external' ? this.url !== undefined : this.content.trim() !== '';
  }
}

/** The three legal documents, which are published together under one number. */
export class LegalPublication {
  /** `undefined` while nothing is published. */
  readonly version: number | undefined;
  readonly publishedAt: Date | undefined;
  readonly settings: JsonMap;
  private readonly documents: Partial<Record<string, LegalDocument>>;

  constructor(json: JsonMap) {
    const version = integerOrNone(json.version);
    this.version = version !== undefined && version > 0 ? version : undefined;
    this.publishedAt = readDate(json.publishedAt);
    this.settings = isJsonMap(json.settings) ? { ...json.settings } : {};
    this.documents = {};
    if (isJsonMap(this.settings.documents)) {
      for (const kind of ['terms', 'privacy', 'deletion']) {
        const document = this.settings.documents[kind];
        if (isJsonMap(document)) this.documents[kind] = new LegalDocument(document);
      }
    }
  }

  document(kind: LegalDocumentKind): LegalDocument | undefined {
    return this.documents[kind];
  }

  /** Returns the document if it has a publication number and content. */
  readable(kind: LegalDocumentKind): LegalDocument | undefined {
    const document = this.version === undefined ? undefined : this.document(kind);
    return document?.available ? document : undefined;
  }

  get particulars(): string[] {
    return PARTICULARS.map((key) => this.settings[key]).filter(
      (value): value is string => typeof value === 'string' && value !== '',
    );
  }
}

export function integerOrNone(value: unknown): number | undefined {
  return Number.isInteger(value) ? (value as number) : undefined;
}
