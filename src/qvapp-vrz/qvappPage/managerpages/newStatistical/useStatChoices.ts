/*
 * Holds the choices that narrow the statistics and settles them before the sections send requests.
 * settle() prepares project and team side by side: where a list is available, a choice that was
 * carried over is kept if the list still contains it, and the first entry is taken otherwise.
 * Project and team go through chooseEstate and chooseTeam, which also pass the choice on outside
 * this object, and routeState gathers all four values for another copy of the page.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { showToast } from '@/platform/dialogs'
import { logNote, reportError } from '@/platform/log'
import { isOk } from '@/qv-base/http/http'
import { fetchTeamPeople } from '@/qvapp-vrz/util/api/manageList'
import { type LooseRecord, recordOf, recordsOf } from '@/utils/looseFields'
import { getCurrentIdsSync, getRoleEstateInfo } from '@/vorenza/qv-base/utils/gutils'
import { fetchStatEstateList, unwrapStatAnswer } from './helpers/saleManagerStatApi'
import * as selected from './helpers/selectedEstate'
import { fullOffer, isTeamLeader, offeredFilter } from './helpers/statFrame'
import { type StatPeriod, todayPeriod } from './helpers/statPeriod'

const { estateFrom, teamFrom } = selected
const estatesIn = (list: unknown) =>
  recordsOf(list)
    .map(estateFrom)
    .filter(one => one.estateId)

/** Period, project, team and customer filter of the statistics page. `state` is what another copy of it carried. */
export function useStatChoices(state: LooseRecord = {}) {
  // Fields of a carried date win; today's period fills in those it lacks.
  const selectDate = shallowRef<StatPeriod>({ ...todayPeriod(), ...recordOf(state.date) })
  const selectEstate = shallowRef(estateFrom(state.estate))
  const selectTeam = shallowRef(teamFrom(state.team))
  const detailFilter = shallowRef(offeredFilter(recordOf(state.filter), fullOffer))
  const estateList = shallowRef<selected.StatEstate[]>([])
  const teamList = shallowRef<selected.StatTeam[]>([])
  /** Sections wait for this, so that their first requests carry the right project and team. */
  const isSettled = ref(false)

  function chooseEstate(estate: selected.StatEstate) {
    const opId = estate.opId || selected.opIdForEstate(estate.estateId)
    const isSame = selected.sameEstate(estate, selectEstate.value)
    // Choosing the same project again leaves the ref untouched, so nothing that watches it runs.
    // The exception is a choice still without an opId, which is replaced by one that may have it.
    if (!isSame || !selectEstate.value.opId) selectEstate.value = { ...estate, opId }
    // A building of one project means nothing in another.
    if (!isSame) detailFilter.value = offeredFilter(detailFilter.value, { ...fullOffer, showDealKind: false })
    selected.storeEstate(selectEstate.value)
    if (!selectEstate.value.opId) logNote('project without an opId')
  }

  async function initEstateSwitch() {
    // Users who cannot switch projects get an empty choice, and nothing is fetched or stored for
    // them.
    if (!selected.isEstateSwitchUser()) return void (selectEstate.value = estateFrom())
    let list: selected.StatEstate[] = []
    try {
      list = estatesIn(unwrapStatAnswer(await fetchStatEstateList()).estateList)
    } catch (error) {
      reportError('fetchStatEstateList', error)
    }
    // Only the fetched list is cached. After a failed or empty answer that is an empty list, while
    // the page itself falls back to the projects of the role.
    selected.cacheEstateList(list)
    estateList.value = list.length ? list : estatesIn(getRoleEstateInfo().role.estateList)
    if (!estateList.value.length) {
      selectEstate.value = estateFrom()
      return showToast('暂无可用项目')
    }
    // A project carried in `state` goes before the stored one. If the list has neither match, the
    // first project is chosen.
    const wantedId = selectEstate.value.estateId || selected.readStoredEstate()?.estateId
    chooseEstate(estateList.value.find(one => one.estateId === wantedId) ?? estateList.value[0])
  }

  // Called without a team, it publishes the present one again. A team without an id clears what
  // was published.
  function chooseTeam(team = selectTeam.value) {
    selectTeam.value = team
    if (team.teamId) selected.publishStatTeam(team.teamId, getCurrentIdsSync().estateId)
    else selected.clearStatTeam()
  }

  async function initTeamSwitch() {
    const { estateId } = getCurrentIdsSync()
    try {
      // Only a team leader with a current project sends this request. For others `answer` is falsy
      // and the list of teams is built from nothing.
      const answer = isTeamLeader() && estateId && (await fetchTeamPeople({ estateId }, false))
      teamList.value = recordsOf(answer && isOk(answer.code) && answer.data?.team)
        .map(team => teamFrom({ teamId: team.saleTeamId, teamName: team.name || team.teamName }))
        .filter(team => team.teamId && team.teamName)
    } catch (error) {
      reportError('statistics teams', error)
    }
    // Looked up in the new list, so a carried team that no longer exists gives way to the first
    // one, or to an empty team.
    const kept = teamList.value.find(team => team.teamId === selectTeam.value.teamId)
    chooseTeam(kept ?? teamList.value[0] ?? teamFrom())
  }

  async function settle() {
    // Both catch their failed requests, so the sections are released even when no list arrived.
    await Promise.all([initEstateSwitch(), initTeamSwitch()])
    isSettled.value = true
  }

  const routeState = computed(() => ({
    date: selectDate.value,
    estate: selectEstate.value,
    team: selectTeam.value,
    filter: detailFilter.value,
  }))

  return reactive({
    selectDate,
    selectEstate,
    selectTeam,
    detailFilter,
    estateList,
    teamList,
    isSettled,
    routeState,
    settle,
    chooseEstate,
    chooseTeam,
  })
}

export type StatChoices = ReturnType<typeof useStatChoices>
