import { readInstant } from '../../../data/instant.ts';
import { type JsonMap, jsonList, jsonMap, jsonText, requiredText } from '../../../data/json.ts';

/** A host who takes part in a round. */
export interface PkStar {
  readonly displayName: string;
  readonly avatarUrl: string | undefined;
  readonly points: string;
  /** The host was excluded from the event. */
  readonly excluded: boolean;
}

/** Two hosts whose points in a round are compared. Each earns them in their own battles. */
export interface PkStarMatch {
  readonly id: string;
  readonly left: PkStar;
  readonly right: PkStar;
  /** "left", "right", "tie" or "void"; undefined until it is decided. */
  readonly result: string | undefined;
}

export interface PkStarRound {
  /** "scheduled", "active", "settling", "finished" or "cancelled". Any other value is shown as a pause. */
  readonly phase: string;
  readonly startAt: number | undefined;
  readonly endAt: number | undefined;
  readonly matches: readonly PkStarMatch[];
}

/**
 * An event in which hosts compete over several rounds. Timestamps are milliseconds since 1970 on the server's clock.
 */
export interface PkStarEvent {
  readonly id: string;
  readonly rules: string;
  /** "scheduled", "active", "paused" or "ended". */
  readonly phase: string;
  readonly startAt: number;
  readonly endAt: number;
  /** Empty in the list of events; filled when a single event is loaded. */
  readonly rounds: readonly PkStarRound[];
}

export function readPkStarEvent(json: JsonMap): PkStarEvent {
  return {
    id: requiredText(json, 'id'),
    rules: requiredText(json, 'rules'),
    phase: requiredText(json, 'phase'),
    startAt: requiredInstant(json, 'startAt'),
    endAt: requiredInstant(json, 'endAt'),
    rounds: jsonList(json.rounds).map((round) => readRound(jsonMap(round))),
  };
}

function requiredInstant(json: JsonMap, key: string): number {
  const instant = readInstant(json[key]);
  if (instant === undefined) throw new TypeError(`${key} must be a time`);
  return instant;
}

function readRound(json: JsonMap): PkStarRound {
  return {
    phase: jsonText(json.phase) ?? '',
    startAt: readInstant(json.startAt),
    endAt: readInstant(json.endAt),
    matches: jsonList(json.matches).map((match, index) => readMatch(jsonMap(match), index)),
  };
}

function readMatch(json: JsonMap, index: number): PkStarMatch {
  return {
    id: jsonText(json.id) ?? `${index}`,
    left: readStar(jsonMap(json.left)),
    right: readStar(jsonMap(json.right)),
    result: jsonText(json.result),
  };
}

function readStar(json: JsonMap): PkStar {
  return {
    displayName: jsonText(json.displayName) ?? '',
    avatarUrl: jsonText(json.avatarUrl),
    points: jsonText(json.points) ?? '0',
    excluded: json.excluded === true,
  };
}
