/*
 * Checks how drafts live and die across reloads, lost sessions, sign-outs and changes of user,
 * against a fake back-end. The tests share one back-end and the storage of the test page, which is
 * cleared after each test. Building a second session and `Drafts` over the same `sessionStorage`
 * plays the part of a reload, because the constructor restores what the previous instance saved.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { FakeBackend } from '../testing/fake_backend.ts';
import { Drafts } from './drafts.ts';
import type { SessionController } from './session_controller.ts';
import { loadRecording, saveRecording } from './stored_recordings.ts';

const backend = new FakeBackend();
let session: SessionController;
let drafts: Drafts;

function begin(userId = 'me'): void {
  session = backend.session({ id: userId });
  drafts = new Drafts(session);
}

beforeEach(() => begin());
afterEach(() => {
  sessionStorage.clear();
  localStorage.clear();
});

test('a draft survives a reload and a lost session, but is not shown to another user', async () => {
  drafts.write('reply', { text: 'Minha recarga' });
  begin();
  expect(drafts.read('reply')).toEqual({ text: 'Minha recarga' });

  // A refused request ends the session with a message set, so `sessionChanged` doesn't take it for
  // a sign-out and keeps the drafts.
  backend.on('GET', '/wallet', () => {
    throw backend.refuse(401);
  });
  await session.api.request('GET', '/wallet').catch(() => {});
  expect(session.phase).toBe('anonymous');
  expect(drafts.read('reply')).toEqual({ text: 'Minha recarga' });

  // The restored owner is `me`, so the constructor deletes the drafts as soon as it sees another
  // user. Coming back as `me` then shows that they were deleted and not just hidden.
  begin('another');
  expect(drafts.read('reply')).toBeUndefined();
  begin();
  expect(drafts.read('reply')).toBeUndefined();
});

test('signing out deletes drafts and recordings', async () => {
  backend.on('POST', '/auth/logout', () => ({}));
  drafts.write('reply', { text: 'Minha recarga' });
  const recording = saveRecording(new Uint8Array(2));
  // `saveRecording` returns the key without a promise. Without this wait, the sign-out could run
  // before there is a recording to delete.
  await expect.poll(() => loadRecording(recording)).toBeDefined();
  await session.signOut();
  expect(drafts.read('reply')).toBeUndefined();
  expect(sessionStorage.length).toBe(0);
  expect(await loadRecording(recording)).toBeUndefined();
});

test('signing out in another tab deletes the drafts of this tab, even if it is closed at that time', async () => {
  backend.on('POST', '/auth/logout', () => ({}));
  drafts.write('reply', { text: 'Minha recarga' });
  // A plain copy, because the sign-out below removes the stored entry that both instances share.
  const here = { ...sessionStorage };
  const otherSession = backend.session();
  const otherTab = new Drafts(otherSession);
  await otherSession.signOut();
  otherTab.dispose();

  // In this test, both tabs share one `sessionStorage`. Restores the content of this tab.
  Object.assign(sessionStorage, here);
  // Browsers send `storage` events only to other documents, so the test dispatches one itself. The
  // drafts were written while the sign-in value was null; now it is a random id, and the mismatch
  // deletes them.
  dispatchEvent(new StorageEvent('storage'));
  expect(drafts.read('reply')).toBeUndefined();
  expect(sessionStorage.length).toBe(0);

  // This time the tab was closed: the stored `stay` is still null, and the constructor finds the
  // mismatch without an event. Deleting also adopts the new id, so the draft written afterwards
  // survives the next reload.
  Object.assign(sessionStorage, here);
  begin();
  expect(drafts.read('reply')).toBeUndefined();
  expect(sessionStorage.length).toBe(0);
  drafts.write('reply', { text: 'Outra vez' });
  begin();
  expect(drafts.read('reply')).toEqual({ text: 'Outra vez' });
});

test("the same content keeps its idempotency key; a late success doesn't delete newer text", () => {
  drafts.write('reply', { text: 'Oi' });
  const first = drafts.requestKey('reply', 'Oi');
  begin();
  expect(drafts.requestKey('reply', 'Oi')).toBe(first);
  // Other content replaces the stored key, but the draft's `text` is still `Oi`. The late success
  // of `first` therefore matches nothing, and only `second` deletes the draft.
  const second = drafts.requestKey('reply', 'Olá');
  expect(second).not.toBe(first);

  drafts.sent('reply', first);
  expect(drafts.read('reply')).toMatchObject({ text: 'Oi' });
  drafts.sent('reply', second);
  expect(drafts.read('reply')).toBeUndefined();
});
