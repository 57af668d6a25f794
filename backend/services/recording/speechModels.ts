/*
 * Shows how the analysis models judged a recording and lets users rate those hits and edit the
 * words that the models look for. Results go from the recording to its visit, from there to the
 * models, and on to their items in groups. An edit of words either takes effect at once or, for
 * the kinds of model that need approval, is stored as a function with the approval while the
 * project's administrators get a card. During that time the model accepts no further edit.
 */
import type { RuleMap } from '@/api/speechModelApi'
import type { RuleMapEntry } from '../../../src/api/speechModelApi'
import type { NlpModelResult } from '@/components/recording/checks/api'
import { type Call, applyEdit, defineService, refuse } from '#backend/server/service'
import { sendCard } from '#backend/server/news'
import { modelApprovals } from '#backend/world/modelApprovals'
import { people } from '#backend/world/people'
import { analysisModels, type Model } from '#backend/world/models'
import type { Recording } from '#backend/world/recordings'
import { kindsWithApproval, speechItems } from '#backend/world/speechItems'
import { ownRecording } from './recordings'

const labels = 4

const itemOf = (id: unknown) => speechItems.find(id) ?? refuse('404', '话术不存在或已删除')
/**
 * An entry with an id is kept as an existing word, with its name standing in for a missing value.
 * One without an id becomes a new word made from its name alone.
 */
const wordsFrom = (given: RuleMapEntry[] = []) =>
  given.map(({ id, ruleName, ruleValue = ruleName }) =>
    id ? { id, ruleName, ruleValue } : speechItems.newWord(ruleName),
  )

/** The models that judged the recording's visit, and the labels that each recording gets. */
function judgesOf({ visitId }: Recording, { world }: Call): Model[] {
  // Without a visit there is nothing to choose models by, so not even the label models apply and
  // the result is empty.
  const visit = world.visits.find(visitId)
  if (!visit) return []
  return [
    ...analysisModels.ofVisit(visit),
    ...analysisModels.all.filter(model => model.modelCategory === labels),
  ]
}

export default defineService({
  'GET /vorane-audio/app/audio/nlp-result/:audioId': call => {
    const recording = ownRecording(call, call.params.audioId)
    return judgesOf(recording, call).map((model): NlpModelResult => {
      const items = speechItems.ofModel(model)
      // A Set keeps the order of first appearance, so groups are shown in the order of the model's
      // items.
      const groups = [...new Set(items.map(({ group }) => group))]
      return {
        modelCategory: model.modelCategory,
        modelId: model.id,
        modelName: model.modelName,
        modelVersion: model.versionNoText,
        child: groups.map(name => ({
          name,
          child: items
            .filter(({ group }) => group === name)
            .map(item => ({
              id: item.id,
              name: item.name,
              hitItemList: speechItems.hits(recording, item),
            })),
        })),
      }
    })
  },
  'POST /ai-voice/audio/nlp-mark': ({ body }) => {
    // Only 1 and -1 are accepted, as number or text; 0 or a missing value is refused.
    if (![1, -1].includes(Number(body.feedback)) || !body.hitId) refuse('400', '反馈内容不完整')
    speechItems.judge(String(body.hitId), Number(body.feedback))
  },
  'POST /ai-voice/audio/nlp-check': ({ body }) => {
    if (![1, -1].includes(Number(body.checkStatus)) || !body.id) refuse('400', '核查内容不完整')
    speechItems.check(String(body.id), Number(body.checkStatus))
  },

  'GET /ai-voice/model/rule-map': ({ query }): RuleMap => {
    const { hasLabel, words, unwanted } = itemOf(query.speechId)
    // Words are given only when the request asks for the item's own hasLabel. A missing one
    // becomes NaN, which equals nothing, so both lists are empty.
    const isUsed = Number(query.hasLabel) === hasLabel
    return {
      positiveRuleMapList: isUsed ? words : [],
      negativeRuleMapList: isUsed ? unwanted : [],
      algorithm: '关键词匹配',
    }
  },
  'POST /ai-voice/model/rule-map': ({ body, user, session }) => {
    const item = itemOf(body.speechId)
    const model = speechItems.modelOf(item)
    // The wait holds for the whole model: a pending change to one item also blocks its other
    // items.
    if (modelApprovals.isPending(model.id)) refuse('400', '该模型有修改正在审批')
    const words = wordsFrom(body.positiveRuleMapList)
    if (!words.length) refuse('400', '提示词不能少于1个')
    // A list that was not sent stays undefined, while an empty one becomes [], so applyEdit can
    // tell the two apart.
    const unwanted = body.negativeRuleMapList && wordsFrom(body.negativeRuleMapList)
    // Wrapped in a function so that the same edit can run now or be handed to the approval with
    // its words already fixed.
    const apply = () => void applyEdit(item, { words, unwanted })
    if (!kindsWithApproval.includes(model.modelCategory)) return apply()
    const { estateId, tenantId } = session
    const changes = [`「${item.name}」的提示词改为：${words.map(word => word.ruleName).join('、')}`]
    const { id } = modelApprovals.add({ modelId: model.id, applicantId: user.id, estateId, changes, apply })
    // Administrators of this project are told, except the applicant, who gets no card for their
    // own request.
    for (const approver of people.ofEstate(estateId))
      if (approver !== user && approver.roles[estateId] === 'salerAdmin')
        sendCard(approver.id, {
          title: '模板审批',
          facts: { 申请人: user.name, 模型: model.modelName },
          button: '去审批',
          url: '/qvapp-aicard/messagepage/templateApprove',
          p: { id },
          tenantId,
          estateId,
        })
  },
  'GET /ai-voice/model/detail/by-speech-id': ({ query }) => speechItems.modelOf(itemOf(query.speechId)),
  'POST /ai-voice/model/release/v2/check': ({ body }) =>
    modelApprovals.isPending(String(body.modelId)) ? 'approving' : 'allow',
})
