import { ApiError } from '../http/router.ts';
import type { Person } from '../people/people.ts';
import type { Service } from '../service.ts';

type Feature = 'voiceMessages' | 'audioCalls' | 'videoCalls' | 'gifts';

const unavailable = new ApiError(503, 'CHAT_UNAVAILABLE', 'As mensagens estão temporariamente indisponíveis.');
const featureOff = new ApiError(403, 'CHAT_FEATURE_UNAVAILABLE', 'Este recurso está temporariamente indisponível.');
const demoReadOnly = new ApiError(
  403,
  'DEMO_READ_ONLY',
  'Conversas de exemplo. Entre com sua própria conta para trocar mensagens de texto.',
);

/** Which chat features are enabled. */
export class ChatSettings {
  private switches = { enabled: true, voiceMessages: true, audioCalls: true, videoCalls: true, gifts: true };

  constructor(private readonly service: Service) {
    service.router.open('GET', '/chat/settings', ({ person }) => ({ settings: this.of(person) }));
    service.dev.on(
      'POST',
      '/dev/chat-settings',
      'switches chat, or a part of it: {enabled?, voiceMessages?, audioCalls?, videoCalls?, gifts?}',
      ({ body }) => {
        for (const name of Object.keys(this.switches) as (keyof typeof this.switches)[]) {
          if (typeof body[name] === 'boolean') this.switches[name] = body[name];
        }
        service.sockets.send({ kind: 'chat' }, { type: 'settings', settings: this.of() });
        return { settings: this.of() };
      },
    );
  }

  of(person?: Person) {
    return { ...this.switches, demoMode: this.demoMode(person) };
  }

  requireOpen(): void {
    if (!this.switches.enabled) throw unavailable;
  }

  /** Required for everything that other users will see or hear. */
  require(person: Person, feature?: Feature): void {
    this.requireOpen();
    this.requireOwnAccount(person);
    if (feature && !this.switches[feature]) throw featureOff;
    if (feature && this.demoMode(person)) throw demoReadOnly;
  }

  requireOwnAccount(person: Person): void {
    if (this.demoMode(person) === 'persona-read-only') throw demoReadOnly;
  }

  /** Visitors of the public demonstration share the personas, so these can only read. */
  private demoMode(person?: Person): 'registered-text' | 'persona-read-only' | null {
    if (this.service.trialSeconds === undefined) return null;
    return person?.demo === 'registered' ? 'registered-text' : 'persona-read-only';
  }
}
