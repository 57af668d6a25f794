/*
 * Describes two project settings as data for `useSetting`: how to load each, turn it into cards,
 * save a choice and merge that choice into the known state. The server's fields stay inside these
 * objects, so the shared logic handles only cards.
 */
import {
  getSegmentDuration,
  getStrategySelection,
  saveSegmentDuration,
  selectStrategy,
  type SegmentDuration,
  type StrategySelection,
} from './api'
import type { Setting } from './useSetting'
import {
  durationCards,
  minutesOf,
  secondsOf,
  strategyCards,
  type DurationCard,
  type StrategyCard,
} from './warningRules'

/** Whose receptions the AI receptionist watches. */
export const projectWarningConfig: Setting<StrategySelection, StrategyCard> = {
  title: '提醒范围',
  desc: '客户满足以下条件时，客户到访提醒您关注并将实时进行接待过程分析，进入逼单环节将提醒您关注',
  switchTitle: '分析范围切换',
  switchText: '是否将AI接待助理的提醒范围',
  icon: 'bell-ring',
  load: async () => (await getStrategySelection()).data,
  cards: strategyCards,
  last: ({ lastUpdatedByName, lastUpdatedAt }) => [lastUpdatedByName, lastUpdatedAt],
  // The rule id comes from the state last read, as the card does not carry it; a missing one is
  // sent as an empty text.
  save: ({ value }, { assignmentRuleId }) =>
    selectStrategy({ assignmentRuleId: String(assignmentRuleId ?? ''), strategyTemplateId: value }),
  // A text is enough here even if the server sends numbers, because `strategyCards` compares both
  // sides as texts.
  chosen: ({ value }) => ({ checkedStrategyTemplateId: value }),
}

/** How finely what is said is cut for it. */
export const segmentDurationConfig: Setting<SegmentDuration, DurationCard> = {
  title: '录音分段时长',
  desc: '可配置项目逻辑文本分片时长，切换后新上传的分片将按最新配置进行逻辑分段',
  switchTitle: '录音分段时长切换',
  switchText: '是否将录音分段时长',
  load: async () => (await getSegmentDuration()).data,
  // Without a stored length three minutes are marked; 100 seconds add a card of 1.667 minutes.
  cards: ({ thresholdSeconds }) => durationCards(minutesOf(thresholdSeconds)),
  last: ({ lastUpdatedUserName, lastUpdatedTime }) => [lastUpdatedUserName, lastUpdatedTime],
  save: ({ minutes }) => saveSegmentDuration(secondsOf(minutes)),
  // Uses the same conversion as `save`, so the local state equals what was sent: 5 minutes become
  // 300 seconds.
  chosen: ({ minutes }) => ({ thresholdSeconds: secondsOf(minutes) }),
}
