import { type JsonMap, jsonAmount, jsonInt, jsonMap, jsonText } from '../../data/json.ts';
import { LivePerson } from '../../people/live_person.ts';

/** A person's place in a ranking of gifts given or received in lives. */
export class LiveSupporter {
  readonly person: LivePerson;
  readonly diamonds: bigint;
  readonly rank: number;
  /** 0 without an SVIP membership, or when the back-end doesn't send the level. */
  readonly svipLevel: number;

  constructor(json: JsonMap) {
    const person = jsonMap(json.person);
    const anonymous = json.anonymous === true || !jsonText(person.id);
    this.person = new LivePerson({ ...person, anonymous });
    this.diamonds = jsonAmount(json.diamonds);
    this.rank = jsonInt(json.rank);
    this.svipLevel = jsonInt(jsonMap(json.svip).level);
  }
}
