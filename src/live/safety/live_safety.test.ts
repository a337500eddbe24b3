/*
 * Runs `LiveSafety` against a fake back-end, without its sheet: which actions and reports it
 * offers, what it sends, when an idempotency key is reused and what survives closing. Before each
 * test the user joins as a viewer with moderation rights, and `open` waits until the moderation
 * data has loaded. A test that needs another response registers the route again before the call
 * that uses it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { LiveMessage } from '../../people/live_message.ts';
import { LivePerson } from '../../people/live_person.ts';
import { FakeLive, person, settle } from '../../testing/fake_live.ts';
import { renderSnackBars } from '../../testing/snack_bars.ts';
import { LiveSafety, type SafetySubject } from './live_safety.ts';

let live: FakeLive;

const about = (id: string) => ({ person: new LivePerson(person(id)) });
const line = (id: string) => ({ message: new LiveMessage({ id: '7', type: 'chat', text: 'Oi', user: person(id) }) });

beforeEach(async () => {
  live = new FakeLive();
  // Without this right, `open()` wouldn't load the moderation data and `commands` would stay
  // empty.
  live.events = { moderation: { canModerate: true } };
  live.backend
    .on('GET', '/lives/:id/moderation', () => ({ moderators: [person('mod')] }))
    .on('POST', '/lives/:id/moderation', () => ({}))
    .on('POST', '/lives/:id/reports', () => ({}));
  await live.watch();
});
afterEach(() => live.controller.dispose());

async function open(subject: SafetySubject = {}) {
  const safety = new LiveSafety(live.controller, subject);
  safety.open();
  // `LiveSafety.open()` starts the load without returning its promise. Until the response has
  // arrived, `commands` is empty for everybody.
  await settle();
  return safety;
}

const sent = (path: string) => live.backend.sent('POST', `/lives/:id/${path}`).map(({ body }) => body);
const plain = ['mute', 'unmute', 'remove', 'ban'];

test.each([
  { who: 'a viewer', of: about('rui'), host: false, commands: plain },
  { who: 'a viewer', of: about('rui'), host: true, commands: [...plain, 'promote'] },
  { who: 'another moderator', of: about('mod'), host: false, commands: [] },
  { who: 'another moderator', of: about('mod'), host: true, commands: [...plain, 'demote'] },
  { who: 'the host', of: about('bia'), host: false, commands: [] },
  { who: 'oneself', of: line('me'), host: false, commands: [] },
  { who: 'somebody hidden', of: { person: new LivePerson({ anonymous: true }) }, host: true, commands: [] },
])('offers the right moderation actions for $who (host: $host)', async ({ of, host, commands }) => {
  // `host` stands only for the right to manage moderators. That flag adds `promote` or `demote`
  // and allows actions against another moderator; `isHosting` plays no part in `commands`.
  live.backend.on('GET', '/lives/:id/moderation', () => ({ moderators: [person('mod')], canManageModerators: host }));
  expect((await open(of)).commands).toEqual(commands);
});

// Without a message or person the subject is the live itself, which its host can't report. A
// person can't be reported directly, only through one of their chat lines, and that is open to the
// host too.
test.each([
  { of: {}, canReport: true },
  { of: {}, hosting: true, canReport: false },
  { of: about('rui'), canReport: false },
  { of: line('rui'), hosting: true, canReport: true },
  { of: line('me'), canReport: false },
])('only other users can be reported ($canReport)', async ({ of, hosting = false, canReport }) => {
  live.controller.isHosting = hosting;
  expect((await open(of)).canReport).toBe(canReport);
});

test('a chat line is reported with its id, the live without one', async () => {
  for (const subject of [line('rui'), {}]) {
    const safety = await open(subject);
    safety.report();
    safety.edit({ category: 'spam', text: ' \n' });
    await safety.submit();
    expect(safety).toMatchObject({ form: undefined, notice: expect.stringContaining('Denúncia recebida') });
  }
  // The whitespace typed above arrives as an empty description. A report has no minimum length,
  // unlike the reason for an action.
  const report = { category: 'spam', description: '' };
  expect(sent('reports')).toEqual([{ ...report, eventId: '7' }, report]);
});

test('retrying an action after a lost response reuses its idempotency key, a new action gets a new one', async () => {
  const safety = await open(about('rui'));
  // Used up in order: the first request gets no response, the second is refused with 403, and from
  // the third on the empty list means success.
  const responses = [live.backend.offline(), live.backend.refuse(403, 'NO', 'Agora não.')];
  live.backend.on('POST', '/lives/:id/moderation', () => {
    const refusal = responses.shift();
    if (refusal) throw refusal;
    return {};
  });
  const mute = async (reason: string) => {
    // A failed attempt leaves its form open, so a retry only edits it. After a success the form is
    // gone and the action must be chosen again.
    if (!safety.form) safety.choose('mute', safety.person!);
    safety.edit({ text: reason });
    await safety.submit();
  };
  // Trimmed, this reason has 3 characters, fewer than the 5 required, so `submit()` stops before
  // it sends anything.
  await mute(' não ');
  expect(sent('moderation')).toEqual([]);
  await mute('Ofendeu');
  await mute('Ofendeu');
  expect(safety).toMatchObject({ error: 'Agora não.', text: 'Ofendeu', form: { action: 'mute' } });
  for (const reason of ['Ofendeu', 'Ofendeu', 'Ofendeu de novo']) await mute(reason);
  // The check below replaces each key by the index of its first occurrence, so it needs no actual
  // key: a 3 in fourth place means that the fourth request brought a key not seen before.
  const keys = sent('moderation').map((order) => order!.idempotencyKey);
  // A lost response, a refusal and a success share a key. The same action again is a new one, and so is another action.
  expect(keys.map((key) => keys.indexOf(key))).toEqual([0, 0, 0, 3, 4]);
  // The test never chose a duration, so this is the default, the first of `muteDurations`.
  expect(sent('moderation')[0]).toMatchObject({ targetId: 'rui', action: 'mute', durationSeconds: 300 });
  expect(sent('moderation')[0]).not.toHaveProperty('scope');
});

test.each([
  { source: 'audio', hosting: true, scope: 'host' },
  { source: 'audio', hosting: false, scope: undefined },
  { source: 'camera', hosting: true, scope: undefined },
])(
  'only the host of an audio room chooses whether a ban applies to all their lives',
  async ({ source, hosting, scope }) => {
    live.controller.room = live.controller.room!.merged({ source });
    live.controller.isHosting = hosting;
    const safety = await open(about('rui'));
    safety.choose('ban', safety.person!);
    // Must follow `choose`, which clears the text and sets the scope back to `room`. The scope is
    // set in all three cases, so the test shows that `command` leaves it out where the form
    // doesn't ask for it.
    safety.edit({ text: 'Ofendeu', scope: 'host' });
    await safety.submit();
    expect(sent('moderation')[0]!.scope).toBe(scope);
  },
);

test('a half-written form is restored when the sheet reopens, and a failure after closing it is shown in a snack bar', async () => {
  const safety = await open();
  safety.report();
  // Nothing has been typed yet, so closing drops the form.
  safety.close();
  expect(safety.form).toBeUndefined();
  safety.report();
  safety.edit({ text: 'Ele pediu dinheiro', category: 'scam' });
  live.backend.on('POST', '/lives/:id/reports', () => {
    throw live.backend.refuse(503);
  });
  // Not awaited, so that the sheet closes while the request is running. The failure then finds
  // `isShown` false and goes to a snack bar, while the text keeps the form alive.
  const sending = safety.submit();
  safety.close();
  await sending;
  safety.open();
  expect(safety).toMatchObject({ form: { kind: 'report' }, text: 'Ele pediu dinheiro', category: 'scam' });

  // After leaving the live, the form can't be opened again, so the snack bar offers the retry.
  safety.close();
  live.controller.dispose();
  live.backend.on('POST', '/lives/:id/reports', () => ({}));
  renderSnackBars();
  await page.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect.element(page.getByText('Denúncia recebida')).toBeVisible();
  // One failed request, and one sent by the button of the snack bar.
  expect(sent('reports')).toHaveLength(2);
});
