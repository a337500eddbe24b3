import { readDate } from '../../data/instant.ts';
import { type JsonMap, jsonInt, jsonList, jsonMap, jsonText } from '../../data/json.ts';

/** The plan that the user has bought. */
export interface MemberPlan {
  id: string;
  expiresAt: Date | undefined;
  earnedLevel: number;
  /** The level that the missions lead to. */
  nextLevel: string | undefined;
  missions: readonly Mission[];
  /** Watching lives only counts for a limited time per day. */
  dailyWatch: { creditedSeconds: number; limitSeconds: number; resetsAt: SentDate };
}

export interface Mission {
  type: string;
  isDone: boolean;
  current: string;
  target: string;
  /** The completed part, from 0 to 1. */
  part: number;
}

/** Undefined if the back-end sent no date. Null if it can't be read, which is shown as "—". */
export type SentDate = Date | null | undefined;

export function readSentDate(value: unknown): SentDate {
  return isSent(value) ? (readDate(value) ?? null) : undefined;
}

/** Returns undefined for an empty object, which means that the user has no plan. */
export function readMemberPlan(json: JsonMap): MemberPlan | undefined {
  if (Object.keys(json).length === 0) return undefined;
  const { creditedSeconds, limitSeconds, resetsAt } = jsonMap(json.dailyWatch);
  return {
    id: jsonText(json.planId) ?? '',
    expiresAt: readDate(json.expiresAt),
    earnedLevel: jsonInt(json.earnedLevel),
    nextLevel: isSent(json.nextLevel) ? String(json.nextLevel) : undefined,
    missions: jsonList(json.missions).map((mission) => readMission(jsonMap(mission))),
    dailyWatch: {
      creditedSeconds: jsonInt(creditedSeconds),
      limitSeconds: jsonInt(limitSeconds),
      resetsAt: readSentDate(resetsAt),
    },
  };
}

function readMission({ type, completed, current, target }: JsonMap): Mission {
  return {
    type: jsonText(type) ?? '',
    isDone: completed === true,
    current: jsonText(current) ?? '0',
    target: jsonText(target) ?? '0',
    part: Math.min(Math.max(Number(current) / Number(target) || 0, 0), 1),
  };
}

const isSent = (value: unknown): boolean => value !== undefined && value !== null;
