/*
 * Plays the sample user Ana against a test server, from answering an invitation to appointments,
 * monthly progress and support tickets. Each test gets its own server, so her sample invitations
 * are open again every time. Tests move the server's clock with `wait` and then read what the
 * coach or the administration has done in the meantime. `get` gives the content of a response but
 * `post` only its status, so refused requests can be compared as plain numbers.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { day, second } from '../../contract/durations.ts';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';
import { sampleTeams } from './sample_agencies.ts';

let server: TestServer;
let ana: TestUser;
beforeEach(async () => {
  // The ticket test restarts the server and needs the membership and the ticket afterwards.
  server = await startTestServer({ savesState: true });
  ana = await server.signIn('ana');
});
afterEach(() => server.close());

const get = (path: string, user = ana) => user.get(`/agency${path}`);
const post = async (path: string, body: object, user = ana) => (await user.post(`/agency${path}`, body)).status;
const wait = (milliseconds: number) => server.dev('POST', '/clock', { milliseconds });

async function accept() {
  // Takes the first invitation of the list, with the version just read, because an outdated one is
  // refused with 409.
  const [{ id, version }] = (await get('/my-work')).invitations;
  return post(`/invitations/${id}/respond`, { decision: 'accept', version, consent: true });
}

test('only the invited user can answer an invitation, once and with consent', async () => {
  const [{ id, version }, { id: other }] = (await get('/my-work')).invitations;
  const accepted = { decision: 'accept', version, consent: true };
  const answer = (body: object, user = ana) => post(`/invitations/${id}/respond`, body, user);
  expect(await answer(accepted, await server.signIn('bruno'))).toBe(404);
  expect(await answer({ ...accepted, consent: undefined })).toBe(422);
  // None of the refused answers changes the invitation: the same `version` is still accepted in
  // the next request.
  expect(await answer({ ...accepted, version: version + 1 })).toBe(409);
  expect(await answer(accepted)).toBe(200);
  expect(await answer(accepted)).toBe(404);
  // She already belongs to an agency.
  expect(await post(`/invitations/${other}/respond`, accepted)).toBe(409);
});

test('a coach proposes one appointment after another, depending on the answers', async () => {
  await accept();
  const agenda = async () => (await get('/my-work')).agenda;
  const respond = async (status: string, missed = 0) => {
    // The newest appointment comes first, so this answers the latest proposal. With `missed` at 1
    // it sends the version before the current one, like a device that hasn't seen the last change.
    const [{ id, version }] = await agenda();
    return post(`/agenda/${id}/respond`, { status, version: version - missed });
  };
  expect(await agenda()).toEqual([]);
  await wait(21 * second);
  // A pending appointment has to be accepted before it can be completed.
  expect(await respond('completed')).toBe(409);
  expect(await respond('declined')).toBe(200);
  await wait(21 * second);
  expect(await respond('accepted')).toBe(200);
  expect(await respond('completed', 1)).toBe(409);
  expect(await respond('completed')).toBe(200);
  await wait(21 * second);
  const titles = (await agenda()).map(({ title }: { title: string }) => title);
  // One title appears twice among the declined, the completed and the new appointment, so a topic
  // was proposed again.
  expect([titles.length, new Set(titles).size]).toEqual([3, 2]);
  // The appointment passed without an answer.
  await wait(4 * day);
  expect(await agenda()).toMatchObject([{ status: 'pending' }, { status: 'cancelled' }, {}, {}]);
});

test('counts this month’s lives since the member joined, and reports unmeasured ones', async () => {
  const now = new Date(server.service.clock.now());
  // Noon on the tenth of a month.
  const tenth = Date.UTC(now.getUTCFullYear(), now.getUTCMonth() + 1, 10, 12);
  // Goes to the next month. In December, `Date.UTC` gets month 12 and turns it into January of the
  // following year.
  await wait(tenth - now.getTime());
  const live = (minutes: number, minutesAgo = 0, unmeasured = false) =>
    server.dev('POST', '/held-live', { person: 'ana@orvik.test', minutes, minutesAgo, unmeasured });
  await live(50);
  await server.dev('POST', '/agency-invitation', { person: 'ana@orvik.test', code: '730118' });
  await accept();
  // The 50 minutes were before she joined, so they don't count. `progress` stays null until there
  // is a goal.
  expect(await get('/my-work')).toMatchObject({ progress: null, performance: { seconds: 0, activeDays: 0 } });

  // Now it is noon on the twelfth. The next live ended 714 minutes earlier, at 0:06, so four of
  // its minutes belong to the eleventh and six to the twelfth.
  await wait(2 * day);
  // From 23:56 to 0:06: ten minutes, but only the second day has at least five.
  await live(10, 11 * 60 + 54);
  // The unmeasured hour isn't added to the total: 600 seconds are just the ten minutes of the live
  // before. It only makes the measurement incomplete.
  await live(60, 0, true);
  expect(await get('/my-work')).toMatchObject({
    performance: { seconds: 600, activeDays: 1, measurementComplete: false, unmeasuredLiveCount: 1 },
    progress: { minutes: { actual: 10, target: 180, remaining: 170 }, diamonds: { measurementComplete: true } },
  });
  // Twenty days after the twelfth is in the next month, whatever the length of this one: the first
  // after 31 days, the fourth after 28.
  await wait(20 * day);
  expect((await get('/my-work')).performance).toMatchObject({ seconds: 0, measurementComplete: true });
});

test('the coach answers a ticket, also after a restart, and the administration answers after an escalation', async () => {
  const request = { subject: 'Minha meta', text: 'Posso fazer menos dias?' };
  expect(await post('/support', { ...request, agencyId: 'x' })).toBe(403);
  await accept();
  const agencyId = (await get('/my-work')).membership.agency_id;
  expect(await post('/support', { ...request, agencyId })).toBe(200);
  const [{ id }] = (await get('/my-work')).tickets;
  // The coach hasn't answered yet, so the pending answer has to survive the restart too.
  await server.restart();
  await wait(21 * second);

  const ticket = () => get(`/support/${id}`);
  const first = await ticket();
  expect(first).toMatchObject({ ticket: { status: 'open' }, messages: [{ display_name: 'Ana Beatriz' }, {}] });
  const reply = (status: string, version: number, user = ana) =>
    post(`/support/${id}/reply`, { text: 'Não resolveu', status, version }, user);
  const { version } = first.ticket;
  expect(await reply('open', version, await server.signIn('bruno'))).toBe(404);
  expect(await reply('other', version)).toBe(422);
  expect(await reply('escalated', version)).toBe(200);
  // The first escalation has raised the version, so sending it twice doesn't add a second message.
  expect(await reply('escalated', version)).toBe(409);
  await wait(41 * second);
  const { messages } = await ticket();
  expect(messages).toHaveLength(4);
  expect(messages[3].display_name).not.toBe(messages[1].display_name);
  // Closed tickets get no answers.
  await reply('closed', version + 2);
  // The escalation and its answer each raised the version by one, hence `version + 2`. A minute is
  // longer than the last answer needed, so the fifth message can only be Ana's own closing text.
  await wait(60 * second);
  expect((await ticket()).messages).toHaveLength(5);
});

test("a member's page and tickets still work after the coach has deleted their account", async () => {
  await accept();
  const agencyId = (await get('/my-work')).membership.agency_id;
  expect(await post('/support', { agencyId, subject: 'Minha meta', text: 'Posso fazer menos dias?' })).toBe(200);
  // Deletes the coaches of all sample agencies, so it doesn't matter which one she joined. Moving
  // the clock past the time of the coach's answer must then not fail.
  for (const { coachId } of Object.values(sampleTeams)) server.service.deleteAccount(coachId);
  expect((await wait(21 * second)).status).toBe(200);
  expect(await get('/my-work')).toMatchObject({ coach: null, tickets: [{ status: 'open' }] });
});
