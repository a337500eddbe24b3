import { accounts } from './accounts/set_up_accounts.ts';
import { agency } from './agency/set_up_agency.ts';
import { calls } from './calls/call_routes.ts';
import { officialChannels } from './chat/official_channels.ts';
import { chat } from './chat/set_up_chat.ts';
import { achievements } from './frames/achievements.ts';
import { frameCollection } from './frames/frame_collection.ts';
import { avatarFrames } from './frames/worn_frames.ts';
import { giftFestivals } from './gifts/festivals.ts';
import { giftHistory } from './gifts/gift_history.ts';
import { giving } from './gifts/gift_rules.ts';
import { specialChests } from './gifts/special_chests.ts';
import { liveRooms } from './lives/set_up_lives.ts';
import { money } from './money/set_up_money.ts';
import { profiles } from './profiles/set_up_profiles.ts';
import { liveRankings } from './rankings/live_rankings.ts';
import { pkStars } from './rankings/pk_stars.ts';
import { rankings } from './rankings/rankings.ts';
import { sampleGifts } from './rankings/sample_gifts.ts';
import { samplePeople } from './sample_people.ts';
import type { Service } from './service.ts';
import { svipMissions } from './svip/missions.ts';
import { svip } from './svip/svip_routes.ts';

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
