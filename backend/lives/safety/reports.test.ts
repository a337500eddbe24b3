import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { sampleId, sampleLiveId } from '../../people/sample_people.ts';
import { startTestServer, type TestServer, type TestUser } from '../../testing/test_client.ts';
import { Lives } from '../lives.ts';
import { rudeLines, rudePeople } from '../sample_audience_lines.ts';

let server: TestServer;
let ana: TestUser;

beforeAll(async () => {
  server = await startTestServer();
  ana = await server.signIn('ana');
});
afterAll(() => server.close());

const path = `/lives/${sampleLiveId('kitchen')}`;
const report = (details: object) => ana.post(`${path}/reports`, { category: 'spam', ...details });
const own = async () => (await ana.get('/live-reports/mine')).reports;

test('a report counts once and is reviewed after a while; a rude user is muted', async () => {
  const lives = server.service.get(Lives);
  const room = lives.get(sampleLiveId('kitchen'));
  const [person] = rudePeople.map((id) => server.service.people.get(id));
  const { id } = lives.addMessage(room, { type: 'chat', text: rudeLines[0]!, person: person! });
  for (const _ of [1, 2]) await report({ description: '', eventId: `${id}` });
  await report({ description: 'Só propaganda' });
  await report({ description: '', targetId: sampleId(3) });
  const states = async () => (await own()).map(({ subject, status }: Record<string, string>) => `${subject} ${status}`);
  expect(await states()).toEqual(['person pending', 'room pending', 'message pending']);
  await server.dev('POST', '/clock', { milliseconds: 130_000 });
  expect(await states()).toEqual(['person dismissed', 'room dismissed', 'message action_taken']);
  expect(room.moderation.mutedUntil(person!.id)).not.toBeNull();
  expect(room.moderation.mutedUntil(sampleId(3))).toBeNull();

  await report({ description: 'Só propaganda' });
  await server.dev('POST', '/live-reports', { person: 'ana@orvik.test', status: 'action_taken' });
  expect((await states())[0]).toBe('room action_taken');
  expect(room.moderation.mutedUntil(room.host.id)).toBeNull();
});

test('users can’t report themselves, and a report needs a reason', async () => {
  const line = { text: 'Oi', idempotencyKey: randomUUID() };
  const { body } = await ana.post(`${path}/chat`, line);
  const before = await own();
  const refused = [
    [{ eventId: body.message.id }, 'REPORT_SELF'],
    [{ targetId: sampleId(0) }, 'REPORT_SELF'],
    [{ category: 'mood' }, 'INVALID_FIELD'],
    [{ description: 'a '.repeat(1600) }, 'INVALID_FIELD'],
  ] as const;
  for (const [details, code] of refused) expect((await report(details)).body.error?.code).toBe(code);
  expect(await own()).toEqual(before);
});
