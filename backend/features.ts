import { accounts } from './accounts/accounts.ts';
import { agency } from './agency/feature.ts';
import { calls } from './calls/feature.ts';
import { chat } from './chat/feature.ts';
import { officialChannels } from './chat/official_channels.ts';
import { achievements } from './frames/achievements.ts';
import { frameCollection } from './frames/collection.ts';
import { avatarFrames } from './frames/frames.ts';
import { giftFestivals } from './gifts/festivals.ts';
import { giftHistory } from './gifts/gift_history.ts';
import { giving } from './gifts/giving.ts';
import { specialChests } from './gifts/special_chests.ts';
import { liveRooms } from './lives/feature.ts';
import { money } from './money/feature.ts';
import { profiles } from './profiles/feature.ts';
import { liveRankings } from './rankings/live_rankings.ts';
import { pkStars } from './rankings/pk_stars.ts';
import { rankings } from './rankings/rankings.ts';
import { sampleGifts } from './rankings/sample_gifts.ts';
import { samplePeople } from './sample_people.ts';
import type { Service } from './service.ts';
import { svipMissions } from './svip/missions.ts';
import { svip } from './svip/svip.ts';

/** Everything the service can do, in the order in which it is set up: people come before what belongs to them. */
export const features: ((service: Service) => void)[] = [
  samplePeople,
  money,
  accounts,
  avatarFrames,
  svip,
  liveRooms,
  svipMissions,
  giving,
  giftFestivals,
  specialChests,
  achievements,
  frameCollection,
  giftHistory,
  sampleGifts,
  liveRankings,
  pkStars,
  rankings,
  agency,
  officialChannels,
  chat,
  calls,
  profiles,
];
