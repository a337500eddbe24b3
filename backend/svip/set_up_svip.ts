/*
 * Connects the parts of SVIP to the service. The acquisition mode is created first, because plans,
 * levels by recharges, rewards and routes all receive it. The routes come last, since they also
 * need the plans.
 */
import type { Service } from '../service.ts';
import { Acquisition } from './acquisition.ts';
import { removeExpired } from './expired_memberships.ts';
import { setUpLevelRewards } from './level_rewards.ts';
import { setUpLevelsByRecharges } from './levels_by_recharges.ts';
import { Plans } from './plans.ts';
import { createSampleMembers } from './sample_members.ts';
import { addSvipRoutes } from './svip_routes.ts';

/** Sets up SVIP memberships. `setUpMissions` follows when there are lives. */
export function setUpSvip(service: Service): void {
  const acquisition = new Acquisition(service);
  const plans = new Plans(service, acquisition);
  setUpLevelsByRecharges(service, acquisition);
  setUpLevelRewards(service, acquisition);
  createSampleMembers(service);
  // Ends memberships even of users who send no requests themselves.
  service.clock.every(5_000, () => {
    for (const person of service.people.all()) removeExpired(service, person);
  });
  addSvipRoutes(service, acquisition, plans);
}
