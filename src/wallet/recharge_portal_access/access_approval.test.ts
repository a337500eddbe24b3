import { beforeEach, expect, test } from 'vitest';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { settle } from '../../testing/fake_live.ts';
import { AccessApproval } from './access_approval.ts';

const code = 'orvik-pay:v1:abc';

let backend: FakeBackend;
let scanner: FakeScanner;
let approval: AccessApproval;
/** The questions that the user was asked, and the answer to the next one. */
let asked: string[];
let answer: boolean | undefined;
let approvals: number;

class FakeScanner {
  failure: string | undefined;
  onCodes: ((texts: string[]) => void) | undefined;
  runs = false;
  broken = false;

  async start(): Promise<void> {
    if (this.broken) throw new Error();
    this.runs = true;
  }

  stop(): void {
    this.runs = false;
  }

  async sees(...texts: string[]): Promise<void> {
    this.onCodes?.(texts);
    await settle();
  }
}

beforeEach(async () => {
  asked = [];
  answer = true;
  approvals = 0;
  backend = new FakeBackend()
    .on('POST', '/pay/access/inspect', () => ({ serviceName: 'Portal' }))
    .on('POST', '/pay/access/approve', () => undefined);
  scanner = new FakeScanner();
  approval = new AccessApproval(backend.api(), scanner, {
    ask: async (serviceName) => {
      asked.push(serviceName);
      return answer;
    },
    approved: () => approvals++,
  });
  approval.setVisible(true);
  await settle();
});

const sent = () => backend.sent('POST', '/pay/access/approve').map(({ body }) => body);

test('approves the first code of the portal once, and releases the camera', async () => {
  backend.on('POST', '/pay/access/inspect', () => ({}));
  await scanner.sees('https://example.com');
  expect([asked, approval.message]).toEqual([[], undefined]);
  scanner.onCodes?.(['https://example.com', code, 'orvik-pay:v1:other']);
  expect([approval.busy, scanner.runs]).toEqual([true, false]);
  await settle();
  await scanner.sees('orvik-pay:v1:other');
  expect([asked, sent(), approvals, scanner.runs]).toEqual([['Orvik Pay'], [{ qr: code, approve: true }], 1, false]);
});

test.each([
  [false, 'Acesso recusado. Escaneie outro QR para continuar.', [{ qr: code, approve: false }]],
  [undefined, 'Acesso não autorizado. Escaneie outro QR ou toque em Escanear novamente.', []],
])(
  'after the answer %s, the same code is only asked about again when the user requests it',
  async (given, message, requests) => {
    answer = given;
    await scanner.sees(code);
    await scanner.sees(code);
    expect([asked.length, sent(), approval.message, scanner.runs]).toEqual([1, requests, message, true]);
    await approval.scanAgain();
    await scanner.sees(code);
    expect(asked).toHaveLength(2);
  },
);

test('shows what went wrong and continues scanning', async () => {
  backend.on('POST', '/pay/access/approve', () => {
    throw backend.refuse(410, 'PAY_ACCESS_EXPIRED', 'Este código expirou.');
  });
  await scanner.sees(code);
  expect([approval.message, approval.busy, approvals, scanner.runs]).toEqual(['Este código expirou.', false, 0, true]);
  scanner.broken = true;
  await scanner.sees('orvik-pay:v1:next');
  expect(approval.message).toBe('Não foi possível reabrir a câmera. Toque em Escanear novamente.');
});

test('the camera only runs while the page is visible and no code is being handled', async () => {
  approval.setVisible(false);
  expect(scanner.runs).toBe(false);
  approval.setVisible(true);
  expect(scanner.runs).toBe(true);

  let inspected = () => {};
  backend.on('POST', '/pay/access/inspect', () => new Promise((resolve) => (inspected = () => resolve({}))));
  await scanner.sees(code);
  approval.setVisible(false);
  approval.setVisible(true);
  expect(scanner.runs).toBe(false);
  approval.dispose();
  inspected();
  await settle();
  expect([asked, sent(), scanner.runs]).toEqual([[], [], false]);
});

test('a refused camera is only requested again when the user asks for it', async () => {
  scanner.stop();
  scanner.failure = 'refused';
  approval.setVisible(false);
  approval.setVisible(true);
  expect(scanner.runs).toBe(false);
  await approval.scanAgain();
  expect(scanner.runs).toBe(true);
});
