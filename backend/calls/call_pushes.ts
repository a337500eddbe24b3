import { randomUUID } from 'node:crypto';
import { PushDevices } from '../accounts/push_devices.ts';
import { ApiError } from '../http/router.ts';
import type { Person } from '../people/people.ts';
import type { Calls, ChatCall } from './calls.ts';

interface CallPush {
  personId: string;
  /** Text only, because push services require it. It doesn't name the caller: the device requests that separately. */
  data: Record<string, string>;
}

const maxPushes = 200;

/** Pushes that tell closed apps about calls. */
export class CallPushes {
  private readonly devices: PushDevices;
  private readonly pushes: CallPush[] = [];

  constructor(private readonly calls: Calls) {
    const { service } = calls;
    this.devices = service.get(PushDevices);
    calls.changed.subscribe((call) => this.push(call));
    service.dev.on('GET', '/dev/call-pushes', 'lists the pushes about calls for devices', () => ({
      pushes: this.pushes,
    }));
  }

  /** Tells a device whether it may ring for the push that it received. */
  invitation(person: Person, call: ChatCall, eventId: string | null) {
    const push = this.pushes.find(
      ({ personId, data }) => personId === person.id && data.callId === call.id && data.eventId === eventId,
    );
    if (!push) throw new ApiError(404, 'CALL_NOT_FOUND', 'Esta chamada não existe mais.');
    const { bindingId } = push.data;
    const bindingGeneration = Number(push.data.bindingGeneration);
    const isBound = this.devices
      .of(person.id)
      .some((device) => device.bindingId === bindingId && device.bindingGeneration === bindingGeneration);
    const view = this.calls.view(call);
    const { revision, serverTime } = view;
    const ringingAllowed = isBound && call.status === 'ringing';
    return { ringingAllowed, eventId, bindingId, bindingGeneration, revision, serverTime, call: view };
  }

  private push(call: ChatCall): void {
    const { id, status, revision, expiresAt, endedAt } = this.calls.view(call);
    const people = status === 'ringing' ? [call.callee] : [call.callee, call.caller];
    for (const { personId, bindingId, bindingGeneration } of people.flatMap((one) => this.devices.of(one))) {
      const data = {
        schema: 'orvik.call.v1',
        eventId: randomUUID(),
        callId: id,
        bindingId,
        bindingGeneration: String(bindingGeneration),
        state: status,
        revision: String(revision),
        expiresAt: (expiresAt ?? endedAt)!,
      };
      this.pushes.push({ personId, data });
    }
    this.pushes.splice(0, this.pushes.length - maxPushes);
  }
}
