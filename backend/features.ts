import { setUpAccounts } from './accounts/set_up_accounts.ts';
import { setUpAgency } from './agency/set_up_agency.ts';
import { setUpCalls } from './calls/set_up_calls.ts';
import { setUpOfficialChannels } from './chat/official_channels.ts';
import { setUpChat } from './chat/set_up_chat.ts';
import { setUpAchievements } from './frames/achievements.ts';
import { setUpFrameCollection } from './frames/frame_collection.ts';
import { setUpWornItems } from './frames/worn_frames.ts';
import { setUpFestivals } from './gifts/festivals.ts';
import { setUpGiftHistory } from './gifts/gift_history.ts';
import { setUpGiving } from './gifts/giving.ts';
import { setUpSpecialChests } from './gifts/special_chests.ts';
import { setUpLives } from './lives/set_up_lives.ts';
import { setUpMoney } from './money/set_up_money.ts';
import { createSamplePeople } from './people/sample_people.ts';
import { setUpProfiles } from './profiles/set_up_profiles.ts';
import { setUpLiveRankings } from './rankings/live_rankings.ts';
import { setUpPkStars } from './rankings/pk_stars.ts';
import { setUpRankings } from './rankings/rankings.ts';
import { createSampleGifts } from './rankings/sample_gifts.ts';
import type { Service } from './service.ts';
import { setUpMissions } from './svip/levels_by_missions.ts';
import { setUpSvip } from './svip/set_up_svip.ts';

/** All features, in the order in which they are set up: people first, then what refers to them. */
export const features: ((service: Service) => void)[] = [
  createSamplePeople,
  setUpMoney,
  setUpAccounts,
  setUpWornItems,
  setUpSvip,
  setUpLives,
  setUpMissions,
  setUpGiving,
  setUpFestivals,
  setUpSpecialChests,
  setUpAchievements,
  setUpFrameCollection,
  setUpGiftHistory,
  createSampleGifts,
  setUpLiveRankings,
  setUpPkStars,
  setUpRankings,
  setUpAgency,
  setUpOfficialChannels,
  setUpChat,
  setUpCalls,
  setUpProfiles,
];
