import { personNamed } from '../dev_hooks/general_hooks.ts';
import { frameWardrobe } from '../frames/worn_frames.ts';
import { ApiError } from '../http/router.ts';
import type { Person } from '../people/people.ts';
import { sampleId } from '../people/sample_people.ts';
import type { Service } from '../service.ts';
import { bubbles } from '../shop/bubbles.ts';
import { entrances } from '../shop/entrances.ts';
import { Acquisition } from './acquisition.ts';
import { benefitLevels, rechargeDiscounts } from './level_benefits.ts';
import { bonuses, setUpLevelRewards } from './level_rewards.ts';
import { planView } from './levels_by_missions.ts';
import { goals, pointsOf, setUpLevelsByRecharges } from './levels_by_recharges.ts';
import { defaultPreferences, highestOf, type Membership, mayHide, type Preferences, wornStyle } from './membership.ts';
import { Plans } from './plans.ts';

const day = 86_400_000;
const sampleLength = 60 * day;

/** Levels of the sample people, by number. */
const sampleLevels = {
  1: 5,
  3: 8,
  4: 9,
  5: 6,
  6: 7,
  7: 3,
  8: 10,
  10: 4,
  11: 1,
  13: 2,
  15: 1,
  18: 2,
  20: 1,
  23: 2,
  26: 3,
};

const flags = ['anonymousRanking', 'friendsOnly', 'showAvatarFrame', 'showLiveBubble', 'showEntrance'] as const;
const levels = ['styleLevel', 'frameStyleLevel', 'bubbleStyleLevel', 'arrivalStyleLevel'] as const;
const hidingLevels = Array.from({ length: 10 }, (_, i) => i + 1).filter(
  (level) => level >= benefitLevels.anonymousRanking!,
);

/** SVIP memberships: levels, plans, and the styles that members wear. */
export function addSvipRoutes(service: Service): void {
  const { router, clock, people, dev, wallets } = service;
  const acquisition = new Acquisition(service);
  const plans = new Plans(service, acquisition);
  setUpLevelsByRecharges(service, acquisition);
  setUpLevelRewards(service, acquisition);
  const join = (person: Person, level: number) => {
    const expiresAt = new Date(clock.now() + sampleLength).toISOString();
    const styles = Array.from({ length: level }, (_, index) => ({ level: index + 1, expiresAt }));
    person.svip = { level, expiresAt, styles, preferences: { ...defaultPreferences } };
  };
  join(people.get(sampleId(0)), 2);
  for (const [index, level] of Object.entries(sampleLevels)) {
    const person = people.get(sampleId(Number(index)));
    join(person, level);
    // They have a plan, so that the app doesn't offer them a lower one.
    const { expiresAt } = person.svip!;
    person.svip!.plan = { id: 'monthly', startedAt: clock.iso(), expiresAt, level, rises: true };
    // If they wear a frame from the collection, it stays visible.
    person.svip!.preferences.showAvatarFrame = !frameWardrobe.wornBy(person);
  }

  // Removes expired styles and memberships, and updates the lives where the user is visible.
  const endOldOf = (person: Person) => {
    if (person.svip && removeExpiredStyles(person, clock.now())) people.looksChanged.emit(person);
  };
  clock.every(5_000, () => {
    for (const person of people.all()) endOldOf(person);
  });

  // Checked here as well, because the app reloads at the moment when something expires.
  router.on('GET', '/svip', ({ person }) => {
    endOldOf(person);
    return view(person);
  });
  router.on('POST', '/svip/plan-purchases', ({ person, body }) => {
    endOldOf(person);
    const purchase = plans.buy(person, body);
    people.looksChanged.emit(person);
    return { purchase, svip: view(person), wallet: { balance: `${wallets.diamonds.balance(person.id)}` } };
  });
  router.on('PUT', '/svip/preferences', ({ person, body }) => {
    const member = person.svip;
    if (!member) throw new ApiError(403, 'SVIP_REQUIRED', 'Este privilégio é para membros SVIP.');
    member.preferences = { ...member.preferences, ...changedPreferences(member, body) };
    person.hidesInRankings = mayHide(member) && member.preferences.anonymousRanking;
    // Takes off items from the shop, which would cover the style that was just chosen.
    if ('showLiveBubble' in body || 'bubbleStyleLevel' in body) bubbles.wear(clock, person, null);
    if ('showEntrance' in body || 'arrivalStyleLevel' in body) entrances.wear(clock, person, null);
    people.looksChanged.emit(person);
    service.persistedState.saveNow();
    return view(person);
  });

  dev.on('POST', '/dev/svip', 'makes a user a member: {person, level, seconds?}; level 0 ends it', ({ body }) => {
    const person = personNamed(service, body.person);
    const level = Number(body.level) || 0;
    if (level > 0) join(person, level);
    else delete person.svip;
    person.hidesInRankings = false;
    if (person.svip && Number(body.seconds) > 0) {
      const expiresAt = new Date(clock.now() + Number(body.seconds) * 1_000).toISOString();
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
      acquisition.change(body.mode === 'recharge' ? 'recharge' : 'plan', {
        seconds: Number(seconds) || 0,
        keptSeconds: Number(keptSeconds) || 0,
        notice: String(notice ?? ''),
      });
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

const levelTable = goals.map((points, index) => ({
  points: `${points}`,
  monthlyDiamonds: `${bonuses[index]}`,
  discountPercent: rechargeDiscounts[index]!,
}));

/** Validates the changed preferences. Only styles that the user owns are allowed. */
function changedPreferences(member: Membership, body: Record<string, unknown>): Partial<Preferences> {
  const wrong = new ApiError(422, 'INVALID_FIELD', 'Confira os dados informados.');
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
    if (level !== null && !member.styles.some((style) => style.level === level)) throw wrong;
    result[key] = level;
  }
  return result;
}

/** Removes expired styles. Returns whether anything has changed. */
function removeExpiredStyles(person: Person, now: number): boolean {
  const member = person.svip!;
  const lasts = ({ expiresAt }: { expiresAt: string }) => Date.parse(expiresAt) > now;
  if (member.plan && !lasts(member.plan)) delete member.plan;
  const styles = member.styles.filter(lasts);
  if (styles.length === member.styles.length && lasts(member)) return false;
  if (styles.length > 0) Object.assign(member, { styles, ...highestOf(styles) });
  else {
    person.anonymousRanking = member.preferences.anonymousRanking;
    delete person.svip;
  }
  // Only members can change this setting, so it is reset when the benefit ends.
  person.hidesInRankings &&= person.svip !== undefined && mayHide(person.svip);
  return true;
}
