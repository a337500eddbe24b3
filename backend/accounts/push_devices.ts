/*
 * Remembers which user each app installation belongs to, so that pushes for a user can find their
 * devices. Registering again moves an installation to the end of the records, and this order
 * decides which devices are dropped when a user has too many. An installation belongs to one user
 * at a time: registering under another account takes it over. Whether pushes and calls are on is
 * set through the development hook and isn't saved with the devices.
 */
import { randomUUID } from 'node:crypto';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';
import { textOf } from '../written_text.ts';

interface PushDevice {
  personId: string;
  /** Identifies the device in pushes. */
  bindingId: string;
  /** Goes up when another user signs in on the device, so that the app can ignore older pushes. */
  bindingGeneration: number;
}

/** The devices that registered last are kept. */
const maxDevicesPerUser = 20;

/** The devices that receive pushes, by installation id. */
export class PushDevices {
  /**
   * Iteration order is the order of registration, oldest first. `register` depends on it.
   */
  private readonly byInstallation = new Records<PushDevice>();
  /** The app's Firebase project. Pushes are off without one. */
  private firebase?: unknown;
  /**
   * Has an effect only together with a Firebase project.
   */
  private calls = false;

  constructor(service: Service) {
    const { router, dev } = service;
    router.open('GET', '/push/options', () => this.options());
    router.on('POST', '/push/devices', ({ person, body }) => {
      const refusal = 'Não foi possível reconhecer este aparelho.';
      return this.register(person.id, textOf(body, 'installationId', { max: 100, refusal }));
    });
    router.on('DELETE', '/push/devices/:installation', ({ person, params }) => {
      const installation = params.installation!;
      // Only the current owner can remove the device. After somebody else has signed in on it, a
      // late request from the earlier user changes nothing and still succeeds.
      if (this.byInstallation.get(installation)?.personId === person.id) this.byInstallation.delete(installation);
      service.persistedState.saveNow();
      return {};
    });
    dev.on(
      'POST',
      '/dev/push',
      'enables pushes through a Firebase project, also for calls: {firebase?: {projectId, appId}, calls?}',
      ({ body }) => {
        // A body without `firebase` switches pushes off again.
        this.firebase = body.firebase;
        this.calls = body.calls === true;
        return this.options();
      },
    );
    service.persistRecords('push devices', this.byInstallation);
    service.onAccountDeletion((personId) => this.removeAllOf(personId));
  }

  of(personId: string): PushDevice[] {
    return [...this.byInstallation.values()].filter((device) => device.personId === personId);
  }

  removeAllOf(personId: string): void {
    for (const [installation, device] of this.byInstallation) {
      if (device.personId === personId) this.byInstallation.delete(installation);
    }
  }

  private register(personId: string, installation: string) {
    const known = this.byInstallation.get(installation);
    // The id stays with the installation, even when the user changes.
    const bindingId = known?.bindingId ?? randomUUID();
    // A new device starts at 0 + 1 = 1. The same user registering again keeps 1, and another user
    // makes it 2.
    const bindingGeneration = (known?.bindingGeneration ?? 0) + (known?.personId === personId ? 0 : 1);
    // Setting an existing key would keep its old position, so it is deleted first to make it the
    // newest.
    this.byInstallation.delete(installation);
    this.byInstallation.set(installation, { personId, bindingId, bindingGeneration });
    const own = [...this.byInstallation].filter(([, device]) => device.personId === personId);
    // With 21 devices the slice holds the first one, the oldest; with 20 or fewer it is empty. The
    // device just registered is last and so is never dropped.
    for (const [oldest] of own.slice(0, -maxDevicesPerUser)) this.byInstallation.delete(oldest);
    return { bindingId, bindingGeneration };
  }

  private options() {
    const { firebase, calls } = this;
    const enabled = firebase !== undefined;
    // `provider` and `firebase` appear only when pushes are on, and calls need both the project
    // and their own switch.
    return {
      enabled,
      android: { enabled, ready: enabled, ...(enabled && { provider: 'fcm', firebase }) },
      calls: { android: { enabled: enabled && calls } },
    };
  }
}
