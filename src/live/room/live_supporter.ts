import { type JsonMap, jsonAmount, jsonInt, jsonMap, jsonText } from '../../data/json.ts';
import { LivePerson } from '../../people/live_person.ts';

/** Somebody who has given gifts in a live, or received them, with their place among the others. */
export class LiveSupporter {
  readonly person: LivePerson;
  readonly diamonds: bigint;
  readonly rank: number;
  /** Of their membership; 0 without one, and where it isn't told. */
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
