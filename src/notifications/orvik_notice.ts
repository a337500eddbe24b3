import { readDate } from '../data/instant.ts';
import { isJsonMap, type JsonMap, requiredText, textOrNothing } from '../data/json.ts';
import { tr } from '../i18n/locale.ts';
import { rankingNoticeBody } from './ranking_notice.ts';

export class OrvikNotice {
  constructor(readonly json: JsonMap) {}

  get id(): string {
    return requiredText(this.json, 'id');
  }

  get isRead(): boolean {
    return (this.json.readAt ?? null) !== null;
  }

  get title(): string {
    if (this.isRankingReward) return tr('Você conquistou uma posição no ranking');
    return textOrNothing(this.json.title, 'title') ?? tr('Atualização');
  }

  get body(): string {
    if (this.isRankingReward) return rankingNoticeBody(this.json.data);
    return textOrNothing(this.json.body, 'body') ?? '';
  }

  get date(): Date | undefined {
    return readDate(this.json.createdAt);
  }

  get agencyApproved(): boolean {
    const { type, data } = this.json;
    return type === 'agency_approved' || (isJsonMap(data) && data.status === 'approved');
  }

  private get isRankingReward(): boolean {
    return this.json.type === 'ranking.reward';
  }
}
