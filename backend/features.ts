import { setUpAccounts } from './accounts/set_up_accounts.ts';
import { setUpAgency } from './agency/set_up_agency.ts';
import { callRoutes } from './calls/call_routes.ts';
import { officialChannels } from './chat/official_channels.ts';
import { setUpChat } from './chat/set_up_chat.ts';
import { achievements } from './frames/achievements.ts';
import { frameCollection } from './frames/frame_collection.ts';
import { avatarFrames } from './frames/worn_frames.ts';
import { giftFestivals } from './gifts/festivals.ts';
import { giftHistory } from './gifts/gift_history.ts';
import { giftRules } from './gifts/gift_rules.ts';
import { specialChests } from './gifts/special_chests.ts';
import { setUpLives } from './lives/set_up_lives.ts';
import { setUpMoney } from './money/set_up_money.ts';
import { samplePeople } from './people/sample_people.ts';
import { setUpProfiles } from './profiles/set_up_profiles.ts';
import { liveRankings } from './rankings/live_rankings.ts';
import { pkStars } from './rankings/pk_stars.ts';
import { rankings } from './rankings/rankings.ts';
import { sampleGifts } from './rankings/sample_gifts.ts';
import type { Service } from './service.ts';
import { svipMissions } from './svip/levels_by_missions.ts';
import { svipRoutes } from './svip/svip_routes.ts';

/** All features, in the order in which they are set up: people first, then what refers to them. */
export const features: ((service: Service) => void)[] = [
  samplePeople,
  setUpMoney,
  setUpAccounts,
  avatarFrames,
  svipRoutes,
  setUpLives,
  svipMissions,
  giftRules,
  giftFestivals,
  specialChests,
  achievements,
  frameCollection,
  giftHistory,
  sampleGifts,
  liveRankings,
  pkStars,
  rankings,
  setUpAgency,
  officialChannels,
  setUpChat,
  callRoutes,
  setUpProfiles,
];
