/*
 * Offers the routes through which the app reads a membership, buys a plan and chooses styles, and
 * the dev hooks that set these up for tests. Most of them answer with the same view, so the app
 * gets the whole state after a change. Reading and buying first remove what has expired. Changes
 * are announced with `looksChanged`, so that others see the new look. The wish to be anonymous is
 * kept in the preferences, while `hidesInRankings` on the person says whether it's in effect.
 */
import { personNamed } from '../dev_hooks/general_hooks.ts';
import { ApiError } from '../http/router.ts';
import type { Person } from '../people/people.ts';
import type { Service } from '../service.ts';
import { bubbles } from '../shop/bubbles.ts';
import { entrances } from '../shop/entrances.ts';
import type { Acquisition } from './acquisition.ts';
import { removeExpired } from './expired_memberships.ts';
import { benefitLevels, rechargeDiscounts } from './level_benefits.ts';
import { bonuses } from './level_rewards.ts';
import { planView } from './levels_by_missions.ts';
import { goals, pointsOf } from './levels_by_recharges.ts';
import { defaultPreferences, type Membership, mayHide, type Preferences, wornStyle } from './membership.ts';
import type { Plans } from './plans.ts';
import { makeMember } from './sample_members.ts';

const flags = ['anonymousRanking', 'friendsOnly', 'showAvatarFrame', 'showLiveBubble', 'showEntrance'] as const;
/**
 * These take null or the level of a style that the user owns. Keys that are in neither list are
 * ignored.
 */
const levels = ['styleLevel', 'frameStyleLevel', 'bubbleStyleLevel', 'arrivalStyleLevel'] as const;
const hidingLevels = Array.from({ length: 10 }, (_, i) => i + 1).filter(
  (level) => level >= benefitLevels.anonymousRanking!,
);

/** Routes for memberships: plans, and the styles that members wear. */
export function addSvipRoutes(service: Service, acquisition: Acquisition, plans: Plans): void {
  const { router, clock, people, dev, wallets } = service;

  // Checked here as well, because the app reloads at the moment when something expires.
  router.on('GET', '/svip', ({ person }) => {
    removeExpired(service, person);
    return view(person);
  });
  router.on('POST', '/svip/plan-purchases', ({ person, body }) => {
    // Without this, a plan that ended a few seconds ago could still block the purchase, because
    // `Plans.buy` doesn't compare dates.
    removeExpired(service, person);
    const purchase = plans.buy(person, body);
    people.looksChanged.emit(person);
    // The balance is read after the charge. It's sent as text, because JSON has no form for a
    // `BigInt`.
    return { purchase, svip: view(person), wallet: { balance: `${wallets.diamonds.balance(person.id)}` } };
  });
  router.on('PUT', '/svip/preferences', ({ person, body }) => {
    const member = person.svip;
    if (!member) throw new ApiError(403, 'SVIP_REQUIRED', 'Este privilégio é para membros SVIP.');
    // The changes are validated completely before they are assigned, so one wrong field leaves all
    // preferences as they were.
    member.preferences = { ...member.preferences, ...changedPreferences(member, body) };
    // Takes both the level and the wish. A level 2 member who wished for it under an earlier plan
    // gets false here, but the wish itself stays stored.
    person.hidesInRankings = mayHide(member) && member.preferences.anonymousRanking;
    // Takes off items from the shop, which would cover the style that was just chosen.
    if ('showLiveBubble' in body || 'bubbleStyleLevel' in body) bubbles.wear(clock, person, null);
    // It's the presence of the key that counts, not its value: switching the entrance off also
    // takes off the bought one, which `arrivalLevelOf` would otherwise prefer.
    if ('showEntrance' in body || 'arrivalStyleLevel' in body) entrances.wear(clock, person, null);
    people.looksChanged.emit(person);
    service.persistedState.saveNow();
    return view(person);
  });

  dev.on('POST', '/dev/svip', 'makes a user a member: {person, level, seconds?}; level 0 ends it', ({ body }) => {
    const person = personNamed(service, body.person);
    // A missing level or one that isn't a number becomes 0, which ends the membership.
    const level = Number(body.level) || 0;
    // Replaces the whole membership: an earlier plan is gone and the preferences are back to their
    // defaults.
    if (level > 0) makeMember(person, level, clock);
    else delete person.svip;
    // Matches the default preferences, in which nobody is anonymous.
    person.hidesInRankings = false;
    if (person.svip && Number(body.seconds) > 0) {
      // Sets the membership and all its styles to the same end, because the level and date of a
      // membership follow from its styles. With 30 seconds, a level 3 member loses all three
      // styles together instead of after 60 days.
      const expiresAt = clock.iso(Number(body.seconds) * 1_000);
      person.svip = { ...person.svip, expiresAt, styles: person.svip.styles.map((style) => ({ ...style, expiresAt })) };
    }
    people.looksChanged.emit(person);
    return view(person);
  });

  dev.on(
    'POST',
    '/dev/svip/mode',
    'changes how memberships are acquired: {mode: "plan" or "recharge", seconds?, keptSeconds?, notice?}',
    ({ body }) => {
      const { seconds, keptSeconds, notice } = body;
      // Anything but "recharge" means "plan". Missing or unreadable numbers become 0, so the
      // change happens at once and nobody keeps an earlier level.
      acquisition.change(body.mode === 'recharge' ? 'recharge' : 'plan', {
        seconds: Number(seconds) || 0,
        keptSeconds: Number(keptSeconds) || 0,
        notice: String(notice ?? ''),
      });
      // The mode at present. If the change was announced for later, this is still the old one.
      return { mode: acquisition.mode };
    },
  );
  dev.on(
    'POST',
    '/dev/svip/plan',
    'changes a plan’s price, or stops selling it: {id, priceDiamonds?, enabled?}',
    (call) => {
      plans.change(call.body.id, call.body);
      return { revision: plans.revision, items: plans.items };
    },
  );

  // Works for everybody: without a membership, levels are 0, the date is null and the preferences
  // are the defaults.
  function view(person: Person) {
    const { svip: member, hidesInRankings = false } = person;
    return {
      enabled: true,
      activeLevel: member?.level ?? 0,
      expiresAt: member?.expiresAt ?? null,
      equippedLevel: (member && wornStyle(member, null)?.level) ?? 0,
      styles: member?.styles ?? [],
      benefitLevels,
      preferences: member?.preferences ?? defaultPreferences,
      rankingPrivacy: {
        enabled: true,
        eligible: member !== undefined && mayHide(member),
        levels: hidingLevels,
        active: hidesInRankings,
      },
      points: `${pointsOf(service, person.id)}`,
      levels: levelTable,
      membership: member?.plan ? planView(member.plan, clock.now()) : {},
      acquisition: acquisition.of(person),
      plans: { revision: plans.revision, items: plans.items },
      serverTime: clock.iso(),
    };
  }
}

/**
 * One row per level, beginning with level 1 at index 0. Goals, bonuses and discounts are matched
 * by position, so a level added to one list needs an entry in the others.
 */
const levelTable = goals.map((points, index) => ({
  points: `${points}`,
  monthlyDiamonds: `${bonuses[index]}`,
  discountPercent: rechargeDiscounts[index]!,
}));

/** Validates the changed preferences. Only styles that the user owns are allowed. */
function changedPreferences(member: Membership, body: Record<string, unknown>): Partial<Preferences> {
  const wrong = new ApiError(422, 'INVALID_FIELD', 'Confira os dados informados.');
  // Collects only the keys that were sent, so that merging it leaves the other preferences alone.
  // The member isn't changed here.
  const result: Record<string, unknown> = {};
  for (const key of flags) {
    if (!(key in body)) continue;
    if (typeof body[key] !== 'boolean') throw wrong;
    result[key] = body[key];
  }
  // Without the benefit, the app sends `false` with every change. The choice applies again with the next plan.
  if (!mayHide(member)) delete result.anonymousRanking;
  for (const key of levels) {
    if (!(key in body)) continue;
    const level = body[key];
    // Null is allowed because it clears the choice, and `wornStyle` then falls back to the general
    // style or the highest. Otherwise the styles decide, not the membership's level: 9 is refused
    // for a member who owns only 1 and 2.
    if (level !== null && !member.styles.some((style) => style.level === level)) throw wrong;
    result[key] = level;
  }
  return result;
}
