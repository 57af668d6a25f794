/** The statistics service of the data board. Pages also look requests up by name. */
import { POST, type HttpAnswer, type RequestTask } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { QuantumAnswers } from './answers'

const paths = {
  cardInfoRemove: '/card/info/remove',
  cardInfoSave: '/card/info/save',
  cardTemplate: '/card/template',
  communicationCardStat: '/communication/card/stat',
  communicationDimensionStat: '/communication/dimension/stat',
  communicationModelList: '/communication/model/list',
  communicationTeamStat: '/communication/team/stat',
  communicationUserStat: '/communication/user/stat',
  communicationVisitStatusStat: '/communication/visit-status/stat',
  dealCard: '/data/deal/card',
  getDealTimeApi: '/data/deal/periods',
  getDealApi: '/data/deal/stat',
  getDealTeamApi: '/data/deal/teams',
  getDealUserApi: '/data/deal/users',
  dataFollow: '/data/follow/stat',
  getFollowTeamApi: '/data/follow/teams',
  getFollowTimeApi: '/data/follow/time',
  getFollowUserApi: '/data/follow/users',
  intentCard: '/data/intent/card',
  getIntentLevelApi: '/data/intent/levels',
  getIntentTimeApi: '/data/intent/periods',
  getIntentTeamApi: '/data/intent/teams',
  getIntentUserApi: '/data/intent/users',
  dataJobPerformance: '/data/job-performance/stat',
  getDisplayTeamApi: '/data/job-performance/teams',
  getDisplayTimeApi: '/data/job-performance/time',
  getDisplayUserApi: '/data/job-performance/users',
  geAttentionAIApi: '/data/resistance-point/ai',
  dataResistancePoint: '/data/resistance-point/stat',
  geAttentionListApi: '/data/resistance-point/texts',
  getAttantionTotaleApi: '/data/resistance-point/texts/total',
  dataUsageData: '/data/usage-data/card',
  geUseApi: '/data/usage-data/stat',
  geUseTeamApi: '/data/usage-data/teams',
  geUseTimeApi: '/data/usage-data/time',
  geUseUserApi: '/data/usage-data/users',
  dataVisit: '/data/visit/stat',
  getVisitTeamApi: '/data/visit/teams',
  getVisitTimeApi: '/data/visit/time',
  getVisitUserApi: '/data/visit/users',
  getDemandUserApi: '/demand/analysis/user/stat',
  needCardStat: '/demand/card/stat',
  getDemandDimesionApi: '/demand/dimension/stat',
  needLastSyncTime: '/demand/last-sync-time',
  getDemandSpeechApi: '/demand/speech/stat',
  demandStat: '/demand/stat',
  getDemandTeamApi: '/demand/team/stat',
  getDemandTypeApi: '/demand/type/stat',
  getDemandCountUserApi: '/demand/user/stat',
  quantumFeedback: '/feedback',
  lunexDealCustomerStats: '/lunex/deal/card',
  lunexDealUserRank: '/lunex/deal/user/rank',
  lunexFocusCard: '/lunex/focus/card',
  lunexFocusRank: '/lunex/focus/rank',
  lunexGoldenUsageCard: '/lunex/golden/card',
  lunexGoldenUsageRank: '/lunex/golden/rank',
  lunexPankeExecutionCard: '/lunex/panke/card',
  lunexPankeExecutionRank: '/lunex/panke/rank',
  lunexPlanExecutionCard: '/lunex/plan/card',
  lunexPlanExecutionDetail: '/lunex/plan/detail',
  lunexRecordingExecutionCard: '/lunex/recording/card',
  lunexRecordingExecutionRank: '/lunex/recording/rank',
  lunexRiskCard: '/lunex/risk/card',
  lunexRiskRank: '/lunex/risk/rank',
  lunexSpecialVisitCard: '/lunex/special-visit/card',
  lunexSpecialVisitRank: '/lunex/special-visit/rank',
  lunexUntradedReasonCard: '/lunex/untraded-reason/card',
  lunexUntradedReasonRank: '/lunex/untraded-reason/rank',
  lunexVisitCustomerTotal: '/lunex/visit/card',
  pinModelList: '/model/pin/list',
  portraitInsightCard: '/portrait/insight/card',
  reportUserStat: '/report/user/stat',
  rhetoricCardStat: '/rhetoric/card/stat',
  riskAllStat: '/risk/all/stat',
  riskStat: '/risk/stat',
  getWarnCountUserApi: '/risk/user/stat',
  hotWordsDimensionList: '/sale/hot/words/dimensions',
  hotWordsStatList: '/sale/hot/words/stat',
  getHotWordUserApi: '/sale/hot/words/user/stat',
  visitStat: '/special/visit/stat',
  getSpecialCountUserApi: '/special/visit/user/stat',
  speechDetailApi: '/speech/hit/detail',
  getSellApi: '/speech/sale/analysis/stat',
  getSaleUserApi: '/speech/sale/analysis/user/stat',
  cardStat: '/speech/sale/card/stat',
  getSaleDimensionApi: '/speech/sale/dimension/stat',
  lastSyncTime: '/speech/sale/last-sync-time',
  getSaleSpeechApi: '/speech/sale/speech/stat',
  projectSaleStat: '/speech/sale/stat',
  getSaleTeamApi: '/speech/sale/team/stat',
  getSaleTypeApi: '/speech/sale/type/stat',
  getSellUserhApi: '/speech/sale/user/stat',
  avgStat: '/visit/timer/avg/stat',
  getTimeTimeApi: '/visit/timer/date/stat',
  visitTimerStat: '/visit/timer/stat',
  getTimeTeamApi: '/visit/timer/team/stat',
  getTimeUserApi: '/visit/timer/user/stat',
  vorclawUsageCard: '/vorclaw/usage/card',
  vorclawUsageRank: '/vorclaw/usage/rank',
  getQualityTimeApi: '/work/quality/date/stat',
  getQualityApi: '/work/quality/stat',
  getQualityTeamApi: '/work/quality/team/stat',
  workQualityStat: '/work/quality/total/stat',
  workQualityuserStat: '/work/quality/user/rank',
  getQualityUserApi: '/work/quality/user/stat',
}

export type QuantumRequestName = keyof typeof paths

type Answer<Name> = Name extends keyof QuantumAnswers ? QuantumAnswers[Name] : any
type QuantumApi = {
  [Name in QuantumRequestName]: (params?: object) => Promise<HttpAnswer<Answer<Name>>>
}

const keepsEmptyParams = ['getFollowTimeApi', 'getVisitTimeApi']

export const quantumApi = Object.freeze(
  Object.fromEntries(
    Object.entries(paths).map(([name, path]) => [
      name,
      (params: object = {}) =>
        POST({
          url: servicePrefixes.QUANTUM + path,
          params,
          isFormatParams: !keepsEmptyParams.includes(name),
        }),
    ]),
  ) as QuantumApi,
)

/** A request that can be aborted. It shows no toast, so that an abort stays silent. */
export function quantumTask(name: QuantumRequestName, params: object) {
  let task!: RequestTask
  const response = new Promise<HttpAnswer>((success, fail) => {
    const url = servicePrefixes.QUANTUM + paths[name]
    task = POST({ url, params, primitive: true, isShowToast: 'none', success, fail })
  })
  return { response, abort: task.abort }
}
